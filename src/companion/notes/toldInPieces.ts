import { askedIn } from '@/companion/language/asking'
import { CLAUSE_MARKS, clausesOf, trimMarksEnd } from '@/companion/language/clauses'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { withoutCourtesy } from '@/lib/courtesy'
import { digitsOf, spokenDigits } from '@/lib/mobileNumber'
import type { Identity } from '@/services/account/identity'
import type { PhoneNoteDraft } from './note'
import { draftOf, phoneNoteOf } from './phoneNoteTalk'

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
const NAMES_SECRET = /密码|禁码|口令/
/** 8822, 8个8, 36, 密码是123, lanhe and 密码是芝麻开门, but not 是302室 */
const HOLDS_CODE =
  /\d(?:[\s，、-]*\d){3}|\d个\d|^\d{2,}$|(?:^|[码号是])[\p{P}\s]*(?:\d{3}\P{L}*|[a-z][\w@-]{3,}[。！]*)$|(?:密码|禁码|口令)就?是(?![错不])/iu
/** 还有银行卡的, 后三位是211 */
const ADDS = /^[嗯啊哦呃，对了那]*(?:还有|另外|再|后面|后.位)/
const TAKES_BACK = /不[对是]|[错反]了|应该是/
const CORRECTS = new RegExp(`^[嗯哦哎呀啊我说记弄]*(?:${TAKES_BACK.source}).{0,12}?\\d{3}[\\w\\s#*-]*[才对吧啊。！]*$`)
/** 送到5号楼302, 打120, 充值1000 and 跑了5000 */
const TELLS_OTHERS =
  /[送址拨]|寄(?!存)|打(?![印卡错])|外卖|叫我|充值?\d|用券|\d(?:[号栋幢座楼]|单元).*\d|(?<![成错改换])了\d/

const withoutDelay = withoutSmallWords(
  `只?在?手机[上里]?|[记存留写保管住着事]|等等?|稍|[我你吗是]|[想找看听]|安全|${TAKES_BACK.source}|[说弄打改换成]`,
)
/** The code comes next: 嗯, 帮我存一下, 等等我找找, 不对. */
const tellsNothing = (said: string): boolean => !withoutDelay(said)

/** 三个密码 */
const SEVERAL = /([2-9几])[个张]/

/** It speaks of a code that it doesn't hold: 帮我记一下银行卡密码. */
function announcesCode(kept: string): boolean {
  const words = spokenDigits(kept)
  const [, ...behindNames] = words.split(NAMES_CODE)
  const clauses = clausesOf(behindNames.at(-1) ?? '')
  const count = (pattern: RegExp) => clauses.filter((clause) => pattern.test(clause)).length
  const several = SEVERAL.exec(words)?.[1]?.replace('几', '9') ?? 1
  return behindNames.length > 0 && count(HOLDS_CODE) - count(TAKES_BACK) < Number(several)
}

/** Nothing but a number, as long as one before: 2581 behind 门禁码2580. */
function saysAgain(kept: string, words: string): boolean {
  const numbers = spokenDigits(kept).match(/\d{2,}/g) ?? []
  const { length } = digitsOf(words)
  return tellsNothing(words.replace(/\d/g, '')) && numbers.some((number) => number.length === length)
}

function noteWith(kept: string, said: string): PhoneNoteDraft | null {
  const words = spokenDigits(withoutCourtesy(said))
  const asksOther = (clause: string) => !clause.includes('记') && !KEEPS_TOO.test(clause)
  if (phoneNoteOf(said) || TELLS_OTHERS.test(words) || askedIn(words).some(asksOther)) return null
  const isAwaited = tellsNothing(kept) || announcesCode(kept)
  const isMore = isAwaited || ADDS.test(said) || NAMES_SECRET.test(words) || saysAgain(kept, words)
  const hasNumber = /[\d一二三四五六七八九十]/.test(kept)
  if (!(isMore && HOLDS_CODE.test(words)) && !(hasNumber && CORRECTS.test(words))) return null
  const text = `${trimMarksEnd(kept, CLAUSE_MARKS)}${hasNumber ? '，' : '：'}${said}`
  return { ...draftOf('device', text, said), egress: false, insteadOf: kept }
}

/** What was kept from the server last, with the words that go on with it, as they were said. null: they don't. */
export function moreOfKept(identity: Identity, said: string): { draft: PhoneNoteDraft; isNote: boolean } | null {
  const last = lastKept.get(identity)
  lastKept.delete(identity)
  if (!last || Date.now() - last.at > GOES_ON_WITHIN_MS) return null
  const isNote = last.isNote || KEEPS_TOO.test(said)
  if (tellsNothing(said)) keepInMind(identity, { text: last.text, isNote })
  const draft = noteWith(last.text, said)
  return draft && { draft, isNote }
}
