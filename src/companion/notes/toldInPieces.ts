import { asks, isQuestion, spokenClauses } from '@/companion/language/asking'
import { CLAUSE_MARKS, clausesOf, trimMarksEnd } from '@/companion/language/clauses'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { withoutCourtesy } from '@/lib/courtesy'
import { digitsOf, spokenDigits } from '@/lib/mobileNumber'
import type { Identity } from '@/services/account/identity'
import type { PhoneNoteDraft } from './note'
import { draftOf, phoneNoteOf } from './phoneNoteTalk'
import { withoutWish } from './privacy'

// Secrets are told in pieces: 我说个密码，你别上传, and then 882211. So the next words stay on the phone, too, where they surely
// go on with the secret. Any others are a request like all the rest, and must not vanish in a note.

interface Kept {
  text: string
  isNote: boolean
}

const GOES_ON_WITHIN_MS = 2 * 60_000

const lastKept = new Map<Identity, Kept & { at: number }>()

/** Called for what a turn keeps from the server. Behind 只在手机记一下, which tells nothing, the secret before it still stands. */
export function keepInMind(identity: Identity, kept: Kept): void {
  if (!lastKept.has(identity)) lastKept.set(identity, { ...kept, at: Date.now() })
}

/** Behind words that were kept here it asks for the same: 帮我存一下，882211. 帮我留两份 and 写1000字 are for the server. */
const KEEPS_TOO = /(?<!(?:别|不[要用能许准]?)(?:[帮给替]我)?)(?:记(?!错)|存|保管|[留写][一1]?[下着])/

/** 三月十五号 names none. */
const NAMES_CODE = /码|(?<![\d一二三四五六七八九十])号|口令|电话/
/** 密码是芝麻开门, 银行卡135790 and 建行的是331122, but not 支付宝1288付不了 */
const NAMES_SECRET =
  /密码|禁码|口令|(?:门[禁锁]|[商工农建招邮]行|[行用]卡|^卡号|身份证|存折|支付宝|wifi)[号的是\w\P{L}]*$/iu
/** 8822, 8个8, 36, 密码是123, 不对，124, lanhe and 密码是芝麻开门, but not 是302室 and 58.5 */
const HOLDS_CODE =
  /\d(?:[\s，、-]*\d){3}|\d个\d|(?:^|[码号是对错])[\p{P}\s]*(?:\d\d[^\p{L}.]*|[a-z][\w@-]{4,}[。！]*)$|(?:密码|禁码|口令)就?是(?![错不])/iu
/** 还有银行卡的, 后三位是211 */
const ADDS = /^[嗯啊哦呃，对了那]*(?:还有|另|再|第.个|后面?.位)/
/** 你听错了，2581 and 换了，是2581, but not 你算错了 and 不要香菜 */
const CORRECTS =
  /^[嗯哦哎呀啊你我刚才那个前面说听念记写弄打]*(?:不[对是，\d]|[错反][了啦，\s]|[改换][成了为一]|更正|应该是)/
/** 送到5号楼302, 充值1000, 取餐号3021, 1203桌 and 跑了5000 */
const TELLS_OTHERS =
  /[送址拨]|算了|寄(?!存)|打(?!错)|叫我|充值|充\d|用券|券码|订单|兑换|取餐|发票|外卖|骑手|桌号|\d[块元桌包步]|\d[号栋幢座楼单].*\d|(?<![成错反改换])了\d/

const withoutDelay = withoutSmallWords('其实|好像|现在|刚才|[记存留写保管住着事你我吗是说成才遍等想看听找下错]')
/** 只在手机记一下, and what stands around a number that is said again: 嗯，是2581 */
const tellsNothing = (said: string): boolean => !withoutDelay(withoutWish(said))

/** It speaks of a code that it doesn't hold, or of several: 帮我记一下银行卡密码, 三个密码. 密码是8个8 holds one. */
function announcesCode(kept: string): boolean {
  const words = spokenDigits(withoutWish(kept))
  const isTold = !/[2-9几][个张](?!\d)/.test(words) && clausesOf(words).some((clause) => HOLDS_CODE.test(clause))
  return (NAMES_CODE.test(words) || NAMES_SECRET.test(words)) && !isTold
}

/** 2581, 2580 2580, 不对，我家是2581 and 我妈家的是1357 behind 门禁码2580, but not 不对，电话是13800138000 */
function saysAgain(kept: string, words: string): boolean {
  const again = digitsOf(words.split('是').at(-1) ?? '')
  const isMeant = CORRECTS.test(words) || /的是?\s?\d\P{L}*$/u.test(words) || tellsNothing(words.replace(/\d/g, ''))
  const numbers = spokenDigits(kept).match(/\d{2,}/g) ?? []
  return numbers.some(
    (one) => (again && !again.replaceAll(one, '')) || (isMeant && Math.abs(one.length - again.length) < 2),
  )
}

const isAwaited = (kept: string): boolean => tellsNothing(kept) || announcesCode(kept)

function noteWith(kept: string, said: string, words: string): PhoneNoteDraft | null {
  const isMore = isAwaited(kept) || ADDS.test(said) || NAMES_SECRET.test(words) || saysAgain(kept, words)
  if (!isMore || !HOLDS_CODE.test(words)) return null
  const text = `${trimMarksEnd(kept, CLAUSE_MARKS)}${/[\d一二三四五六七八九十]/.test(kept) ? '，' : '：'}${said}`
  return { ...draftOf('device', text, said), egress: false, insteadOf: kept }
}

/** What was kept from the server last, with the words that go on with it, as they were said. null: they don't. */
export function moreOfKept(identity: Identity, said: string): { draft: PhoneNoteDraft; isNote: boolean } | null {
  const last = lastKept.get(identity)
  lastKept.delete(identity)
  if (!last || Date.now() - last.at > GOES_ON_WITHIN_MS) return null
  const isNote = last.isNote || KEEPS_TOO.test(said)
  const request = withoutCourtesy(said)
  const words = spokenDigits(request)
  const asked = spokenClauses(request).filter(
    (clause) => asks(clause) && !clause.includes('记') && !KEEPS_TOO.test(clause),
  )
  const isOther = TELLS_OTHERS.test(words) || !asked.every(isQuestion)
  if (isOther || (phoneNoteOf(said) && !tellsNothing(said))) return null
  // 1288的套餐有什么 is a question, and 882211，听清楚了吗 still tells the code.
  const draft = asked.some((clause) => HOLDS_CODE.test(spokenDigits(clause))) ? null : noteWith(last.text, said, words)
  if (draft) return { draft, isNote }
  // The code may still come behind 你准备好了吗, 说错了 and 还有银行卡密码.
  const text = ADDS.test(said) && NAMES_SECRET.test(words) ? said : last.text
  if (isAwaited(text) || CORRECTS.test(words) || tellsNothing(said)) lastKept.set(identity, { ...last, text, isNote })
  return null
}
