import { CONSENT_QUESTION, refusesConsent } from '@/companion/coach/rules/consentQuestion'
import { asksForBodyNumber } from '@/companion/language/bodyNumbers/bodyNumbers'
import { getFaceLog } from '@/companion/mascot/faceLog'

/** So many lines back a question still waits for its answer. */
const LINES_BACK = 8
const ASKS_FOR_NUMBER = /[几多哪号].*[？?]/

/** What was said before a text, newest first. */
async function linesBefore(text: string) {
  const log = await getFaceLog()
  const saidAt = log.map(({ who, text: line }) => who + line).lastIndexOf(`me${text.trim()}`)
  return log
    .slice(0, saidAt < 0 ? log.length : saidAt)
    .slice(-LINES_BACK)
    .reverse()
}

/** 不愿意, right behind the question for the consent to share body data. */
export async function answersNoToConsent(text: string): Promise<boolean> {
  const [last] = refusesConsent(text.trim()) ? await linesBefore(text) : []
  return last?.who === 'dj' && last.text.includes(CONSENT_QUESTION)
}

/**
 * 豆卷's last question that a number answers, and to which the user has not given one yet; empty when there is none.
 * `latest`: what 豆卷 said last on a screen that keeps no log.
 */
export async function openQuestion(text: string, latest = ''): Promise<string> {
  const lines = [{ who: 'dj', text: latest }, ...(await linesBefore(text))]
  const last = lines.find(({ who, text: line }) =>
    who === 'me' ? /\d|百/.test(line) : asksForBodyNumber(line) || ASKS_FOR_NUMBER.test(line),
  )
  return last?.who === 'dj' ? last.text : ''
}
