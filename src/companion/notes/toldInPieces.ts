import { asks, isQuestion, spokenClauses } from '@/companion/language/asking'
import { CLAUSE_MARKS, trimMarksEnd } from '@/companion/language/clauses'
import { isOrderTalk } from '@/companion/language/orderTalk'
import { quietWishIn } from '@/companion/language/quietWish'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { spokenWeight } from '@/companion/language/spokenWeight/spokenWeight'
import { mayBeDanger } from '@/companion/safety/distress'
import { stateOf } from '@/companion/safety/safetyState'
import { withoutCourtesy } from '@/lib/courtesy'
import { digitsOf, isMobile, spokenDigits } from '@/lib/mobileNumber'
import type { Identity } from '@/services/account/identity'
import type { PhoneNoteDraft } from './note'
import { draftOf, phoneNoteOf, phoneNoteReplaceOf } from './phoneNoteTalk'
import { egress, mustStay, withoutWish } from './privacy'

// Secrets are told in pieces: 我说个密码，你别上传, and then 882211. What was kept tells what is still to come, and so which
// of the next words stay on the phone, too. Whatever asks for something is a request like all the rest, and must not
// vanish in a note.

interface Kept {
  text: string
  isNote: boolean
}

/**
 * What is still to come. `all`: nothing was told yet, as in 我跟你说个事，别上传. `story`: the rest of what was told then.
 * `value`: a secret was only named, as in 帮我记个身份证. `more`: it was told, and may be put right or get company.
 */
type Awaited = 'all' | 'story' | 'value' | 'more'

const GOES_ON_WITHIN_MS = 2 * 60_000

interface Told extends Kept {
  awaited: Awaited
  at: number
}

const lastKept = new Map<Identity, Told>()

const SECRET =
  /密码|口令|锁屏?|[^\d]码|门禁|[银信]行?用?卡|卡号?|证件?号?|账[号户]|用户名|存折|箱子?|柜子?|微信|支付宝|qq|wi-?fi|无线网|宽带|电话|手机|车牌|(?<!\d)号码?|[前后第]面?.?位|后面/gi
/** 882211, 88、22、11, 8个8, lanhe26 and d o u b a o, but not 58.5 */
const VALUE = /[a-z\d](?:[\s，、@_-]*[a-z\d]){2,}(?![.\d])|[\d十]个\d(?!\d)/gi
/** 往左拧到36, 最后一位是X and 密码是芝麻开门 */
const SHORT_VALUE =
  /(?<![.:：\d])\d\d[^\p{L}.:：]{0,3}$|(?:[前后]面|最后|.位).{0,12}[a-z\d]$|(?:密码|口令|暗号)就?是(?![错不])./iu

const holdsValue = (words: string): boolean =>
  words.replace(/wi-?fi|qq/gi, '').search(VALUE) >= 0 || SHORT_VALUE.test(words)

const withoutDelay = withoutSmallWords(
  '其实|好像|现在|刚才|告诉|秘密|下面|接下来|[记存留写保管住着事你我俺咱吗是说成才遍等想看听找下错跟讲聊念给话句只有件条这就悄偷]',
)
const tellsNothing = (said: string): boolean => !withoutDelay(withoutWish(said))

/** null: nothing. Behind 我怀孕了，别上传 a number is for the restaurant. */
function awaitedBehind({ text, isNote }: Kept): Awaited | null {
  // 别把我的电话告诉别人 announces nothing.
  if (tellsNothing(text)) return text.includes('把') ? null : 'all'
  const words = spokenDigits(withoutWish(text))
  if (holdsValue(words)) return 'more'
  if (!isNote && words.search(SECRET) < 0) return null
  // 存折在衣柜里, 我换手机号了 and 妈妈生日三月五号 tell it.
  return /[了过在]|\d[月点]/.test(words) ? 'more' : 'value'
}

/** Called for what a turn keeps from the server. Behind 只在手机记一下, which names nothing, a named secret is still awaited. */
export function keepInMind(identity: Identity, kept: Kept): void {
  const awaited = awaitedBehind(kept)
  if (!awaited) lastKept.delete(identity)
  else if (awaited !== 'all' || lastKept.get(identity)?.awaited !== 'value')
    lastKept.set(identity, { ...kept, awaited, at: Date.now() })
}

/** Behind words that were kept here it asks for the same: 帮我存一下，882211. 帮我留两份 and 写1000字 are for the server. */
const KEEPS_TOO = /(?<!(?:别|不[要用能许准]?)(?:[帮给替]我)?)(?:记(?!错)|存|保管|[留写][一1]?[下着])/

/** An address, a table, a coupon, an order, a payment */
const FOR_SERVER =
  /你们|饿|餐|菜|退[款单]|投诉|[送址拨]|(?<!支)付|算了|寄(?!存)|打[包车电\d]|叫我|券|优惠|邀请|积分|余额|包[间厢]|步数|坐\d|订单|兑换|取餐|发票|外卖|骑手|桌号|房号|\d号?桌|\d室|\d[号栋幢座楼单][^，]*\d|[A-Za-z]座|(?:(?<!记)住|到(?=\d{3})|放.{0,4}柜)\d/
/** 88元, 10000步, 有128的 and 跑了5000, but not 换了2581 */
const AMOUNT = /\d[块元包步米路年串点份斤]|明[早晚天]|有\d|(?<![成错反改换完])了\d/

const withoutIntroduction = withoutSmallWords(
  '其实|好像|现在|刚才|今天|昨天|不一样|不对|[我你他她它是加改换成错反说念听看记存才应该上下这那张家把前后面两种都备用接着然还没完遍呸]',
)

/** 我妈家的是1357, 后四位8888 and, behind a code that is as long, 124, but not 血压130 and 锅底168吧 */
function goesOn(kept: string, words: string): boolean {
  if (words.includes('密码')) return true
  const digits = digitsOf(words)
  const isAsLong = (spokenDigits(kept).match(/\d+/g) ?? []).some(({ length }) => length === digits.length)
  // Whoever rides here needs a number to call.
  if (isMobile(digits)) return isAsLong
  const others = withoutIntroduction(words.replace(SECRET, '').replace(/[a-z\d][\w@-]*/g, ''))
  const isCode = /\d{4}|[a-z]/i.test(words) || words.search(SECRET) >= 0
  return others.length <= 4 && (isCode || (!others && isAsLong))
}

/** 才两个月, but not 菜单, 不要香菜 and 别说话了 */
const GOES_ON_TELLING =
  /^(?!别|不[要说放用加]|没事|知道|我要|.{0,3}[到太])(?=.*(?:[我俺咱他她它过着在是才都也已有还]|敢|知道|\d(?![下点])))/

function isPiece({ awaited, text }: Told, said: string, words: string): boolean {
  if (awaited === 'all') return !tellsNothing(said)
  if (awaited === 'story') return !tellsNothing(said) && GOES_ON_TELLING.test(words)
  if (AMOUNT.test(words) || !holdsValue(words)) return false
  return awaited === 'value' || goesOn(text, words)
}

/** It asks for something, or is no secret, whatever was announced. */
function isForOthers(said: string, words: string, awaited: Awaited): boolean {
  if (FOR_SERVER.test(words) || mayBeDanger(said) || egress(said) || quietWishIn(said)) return true
  // What names its own wish to stay here is a secret of its own.
  if (phoneNoteReplaceOf(said) || ((phoneNoteOf(said) || mustStay(said)) && !tellsNothing(said))) return true
  if (said.includes('过敏') || (awaited === 'story' && isOrderTalk(said))) return true
  return (spokenWeight(said)?.is ?? 'bare') !== 'bare'
}

/**
 * What was kept from the server last, with the words that go on with it, as they were said. null: they don't, like any
 * errand.
 */
export function moreOfKept(
  identity: Identity,
  said: string,
  isErrand: (text: string) => boolean,
): { draft: PhoneNoteDraft; isNote: boolean } | null {
  const last = lastKept.get(identity)
  lastKept.delete(identity)
  if (!last || Date.now() - last.at > GOES_ON_WITHIN_MS || isErrand(said)) return null
  // Behind a cry for help the server is to hear everything.
  if ((stateOf(identity).danger?.at ?? 0) > last.at) return null
  const request = withoutCourtesy(said)
  const words = spokenDigits(request)
  const asked = spokenClauses(request).filter(
    (clause) =>
      isQuestion(clause) ||
      ((asks(clause) || clause.includes('充值')) && !/记|密码/.test(clause) && !KEEPS_TOO.test(clause)),
  )
  if (!asked.every(isQuestion) || isForOthers(said, words, last.awaited)) return null
  const isNote = last.isNote || KEEPS_TOO.test(said)
  // The secret may still come behind 你准备好了吗 and 我去拿老花镜.
  lastKept.set(identity, { ...last, isNote })
  // 1288的套餐有什么 is a question, and 882211，听清楚了吗 still tells the code.
  const tellsAll = last.awaited === 'all' || last.awaited === 'story'
  const isAsked = asked.some((clause) => tellsAll || holdsValue(spokenDigits(clause)))
  if (isAsked || !isPiece(last, said, words)) return null
  const text = `${trimMarksEnd(last.text, CLAUSE_MARKS)}${/[\d一二三四五六七八九十]/.test(last.text) ? '，' : '：'}${said}`
  const draft = { ...draftOf('device', text, said), egress: false, insteadOf: last.text }
  lastKept.set(identity, { text: draft.text, isNote, awaited: tellsAll ? 'story' : 'more', at: Date.now() })
  return { draft, isNote }
}
