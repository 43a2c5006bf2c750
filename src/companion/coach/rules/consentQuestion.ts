import { askedIn } from '@/companion/language/asking'

// The question for the consent to share body data, and what answers it. A yes gives no consent: only the card's button
// does.

export const CONSENT_QUESTION = '愿意让我看吗？'

const NO = /^(?:我|还是|先)*(?:不(?:太?愿意|[行要用想了给可好能]|同意)|算了|别|拒绝|没必要|不[吧了]?[。！!]*$)/
const YES = /^[我都当然]*(?:愿意|可以|[好行要能嗯看]|同意|没问题)(?:[的啊呀吧呢哦嗯好行看]|可以|愿意)*[。！!]*$/
const LONGEST = 10

export const refusesConsent = (answer: string): boolean =>
  answer.length <= LONGEST && NO.test(answer) && askedIn(answer).length === 0

export const agreesToConsent = (answer: string): boolean => answer.length <= LONGEST && YES.test(answer)
