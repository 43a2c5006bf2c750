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
import { egress, mustStay, withoutBans, withoutWish } from './privacy'

// Secrets are told in pieces: 我说个密码，你别上传, and then 882211. What was kept tells what is still to come: the one message
// that was announced, or codes. Nobody can tell what else goes on with a secret, and no request may vanish in a note.

interface Kept {
  text: string
  isNote: boolean
}

/**
 * What is still to come. `message`: whatever 我跟你说个事，别上传 announces. `value`: a secret was only named, as in 帮我记个身份证.
 * `more`: it was told, and may be put right or get company. `code`: behind news, only what calls itself a code.
 */
type Awaited = 'message' | 'value' | 'more' | 'code'

const GOES_ON_WITHIN_MS = 2 * 60_000

interface Told extends Kept {
  awaited: Awaited
  at: number
}

const lastKept = new Map<Identity, Told>()

const SECRET =
  /密码|口令|锁屏?|[^\d]码|门禁|[银信]行?用?卡|卡号?|证件?号?|账[号户]|用户名|存折|箱子?|柜子?|微信|支付宝|qq|wi-?fi|无线网|宽带|电话|手机|车牌|(?<!\d)号码?|[前后第]面?.?位|后面/gi
const CODE = /密码|身份证|证件?号|卡号/
/** 882211, 88、22、11, 8个8, lanhe26 and d o u b a o, but not 58.5 */
const VALUE = /[a-z\d](?:[\s，、@_-]*[a-z\d]){2,}(?![.\d])|[\d十]个\d(?!\d)/gi
/** 往左拧到36, 最后一位是X and 密码是芝麻开门 */
const SHORT_VALUE =
  /(?<![.:：\d])\d\d[^\p{L}.:：]{0,3}$|(?:[前后]面|最后|.位).{0,12}[a-z\d]$|(?:密码|口令|暗号)就?是(?![错不])./iu

const holdsValue = (words: string): boolean =>
  words.replace(/wi-?fi|qq/gi, '').search(VALUE) >= 0 || SHORT_VALUE.test(words)

/** What is left of 帮我存一下, 稍等 and 嗯，是: nothing. */
const ownWords = withoutSmallWords(
  '其实|好像|现在|刚才|更正|今天|昨天|不一样|第.?个|清[楚了]|告诉|秘密|下面|接下来|[记存留写保管住着事你您我俺咱他她它吗是不说成才遍等想看听找下上错反跟讲聊念给话句只有件条这那就悄偷加改换应该张家把前后最面两种都备用接着然还没完遍呸刚另旧新可弄搞]',
)
/** A clause of someone who tells nothing yet: 说件丢人的事, 待会儿我说的, 以下内容, 你嘴严不严 */
const ANNOUNCES =
  /^.$|^(?:但是?|可)?你(?!我)|^别(?!.*我的)|你知|(?<![他她板师生妈爸])[说讲聊念唠诉透掏](?![了过])|(?<!出)事(?![业故])|(?<!电)话(?![费剧])|[秘机私]密|内容|东西|情况|日记|吐槽|以下|这[段条个]|一句|憋|在不在/
/** What a note only names: 记个东西, 钥匙放哪记一下. In 别忘了跟老板说 all is told. */
const NAMES = /(?:东西|(?:事|话|哪)儿?|位置)(?:在|了|记?一下)*$/
/** 等一下我接个电话, 怎么说呢, 我翻翻, 你不会说出去吧 */
const DELAYS =
  /^(?:那|先|请|你|豆卷)*(?:稍?等(?!了)|慢着)|[怎咋]么?[说讲]|说起|是这样|我.?([想找看翻查问])\1|^(.?)\2*$|^(?:我|先|去)*[喝拿关接][^了]{1,5}$|^(?:豆卷|那)*[你您][可先真能]*(?:[别不在听]|保证|答应|准备|知道)(?!.*我.+[了过])|信你|安全|[上不]传|传出|听[得见清]|^(?:准备)?好了[没吗]/u

const isDelay = (clause: string): boolean => !ownWords(clause) || DELAYS.test(clause)

function awaitedBehind(text: string, isNote = false): Awaited {
  // 刚才那句别上传 and 别把我的电话告诉别人 are about other words.
  if (/刚才|上[一那]?[句条]|[别要许能]把(?!.{0,6}(?:[说讲]|(?<!电)话))/.test(text)) return 'code'
  const words = spokenDigits(withoutWish(text))
  if (holdsValue(words)) return 'more'
  const tellsNothing = (clause: string) => !ownWords(clause) || (isNote ? NAMES : ANNOUNCES).test(clause)
  if (words.search(SECRET) < 0 || /的事|东西/.test(words)) {
    return spokenClauses(withoutWish(text)).every(tellsNothing) ? 'message' : 'code'
  }
  // 存折在衣柜里, 我换手机号了 and 妈妈生日三月五号 tell it.
  return /[了过在]|\d[月点]/.test(words) ? 'more' : 'value'
}

/** Called for what a turn keeps from the server. A bare 别告诉别人 behind a secret is about that one. */
export function keepInMind(identity: Identity, kept: Kept): void {
  const awaited = awaitedBehind(kept.text, kept.isNote)
  if (ownWords(withoutWish(kept.text)) || !lastKept.has(identity))
    lastKept.set(identity, { ...kept, awaited, at: Date.now() })
}

/** 你可千万别说出去 and 我说件事，你能不上传吗 may go out themselves. What they announce may not. */
export const announces = (text: string): boolean =>
  /[说讲唠掏][个件点句].*[别不莫勿]/.test(text)
    ? awaitedBehind(text) === 'message'
    : withoutBans(text) !== text && !ownWords(withoutBans(text))

/** Behind words that were kept here it asks for the same: 帮我存一下，882211. 帮我留两份 and 写1000字 are for the server. */
const KEEPS_TOO = /(?<!(?:别|不[要用能许准]?)(?:[帮给替]我)?)(?:记(?!错)|存|保管|[留写][一1]?[下着])/

/** An address, a table, a coupon, an order, a payment */
const FOR_SERVER =
  /[餐券桌排税送址拨]|包[间厢]|坐\d|寄(?!存)|(?<!支)付|优惠|兑换|积分|[订那]单|骑手|发票|叫我|房号|打\d|[\dA-Z][号栋幢座楼单][^，]*\d|(?:(?<!记)住|到(?=\d{3})|放.{0,4}柜)\d/
/** 88元, 10000步 and 跑了5000, but not 换了2581 */
const AMOUNT = /\d[块元包步米路年串点份斤]|明[早晚天]|(?<![成错反改换完])了\d/

/** What stands beside a code. */
const besideValue = (words: string): string => words.replace(SECRET, '').replace(/[a-z\d][\w@-]*|\P{L}/giu, '')

/** Whose a code is: 我妈家的是1357, 农行246800, 公司7766 */
const WHOSE = /[家门库行]|套(?!餐)|的(?:是|\s*\d)|那[本张]|公司|单位|电脑|[爸妈哥姐弟妹公婆]|[改换]/

/** Also 后四位8888 and, behind a code that is as long, 124, but not 血压130 and 锅底168吧 */
function goesOn(kept: string, words: string): boolean {
  if (words.includes('密码')) return true
  const digits = digitsOf(words)
  const isAsLong = (spokenDigits(kept).match(/\d+/g) ?? []).some(({ length }) => length === digits.length)
  // Whoever rides here needs a number to call.
  if (!digits || isMobile(digits)) return digits !== '' && isAsLong
  const others = ownWords(besideValue(words))
  if (words.search(SECRET) >= 0) return others.length <= 4
  return others
    ? others.length <= 4 && WHOSE.test(words) && (isAsLong || digits.length > 3)
    : isAsLong || /\d{4}|\d[a-z]|[a-z]\d/i.test(words)
}

/** 我点了外卖没敢让老婆知道 asks for nothing. */
const TELLS = /^[^帮给]*我(?![要想的]).*[了过没的是]|到了$/
/** 不要香菜, 改成七点 */
const CHANGES =
  /^(?:[^我]{0,6}不要了?(?!.*\d{3})|(?:全部?|都|能)*取消|去掉|别放|都要|[再多少]?加|[多少]放|算了|.{0,2}[帮替陪]我)|[改换][成到](?!\d{3})|闹钟|提醒|叫醒?我(?![爸妈])|充值|[找转]人工|[券桌]|地址|麻烦/

function asksFor(clause: string): boolean {
  if (isDelay(clause)) return false
  if (isQuestion(clause)) return !clause.includes('不知道')
  if (KEEPS_TOO.test(clause) || TELLS.test(clause) || clause.includes('密码')) return false
  return asks(clause) || isOrderTalk(clause.replace('支付宝', '')) || CHANGES.test(clause)
}

function isCodeFor({ awaited, text }: Told, said: string, words: string): boolean {
  if (!holdsValue(words) || AMOUNT.test(words) || FOR_SERVER.test(words)) return false
  if ((spokenWeight(said)?.is ?? 'bare') !== 'bare') return false
  return awaited === 'value' || (awaited === 'code' ? CODE.test(words) : goesOn(text, words))
}

const SOMEONE = /[我俺咱他她人]|[爸妈爷奶哥姐弟妹]|孩子|儿子|女儿|了$/

interface More {
  draft: PhoneNoteDraft
  isNote: boolean
  /** 我叔叔晚上摸到我床上来, and 密码998811，让我妈别太难过, but no code alone and not 钥匙在花盆下面. */
  tellsOfSomeone: boolean
}

/**
 * What was kept from the server last, with the words that go on with it, as they were said. null: they don't, like any
 * errand.
 */
export function moreOfKept(identity: Identity, said: string, isErrand: (text: string) => boolean): More | null {
  const last = lastKept.get(identity)
  lastKept.delete(identity)
  if (!last || Date.now() - last.at > GOES_ON_WITHIN_MS || isErrand(said)) return null
  // Behind a cry for help the server is to hear everything.
  if ((stateOf(identity).danger?.at ?? 0) > last.at) return null
  const clauses = spokenClauses(said)
  // The model hears what may be a cry for help, and the kitchen what must not be in a dish.
  if (clauses.some(asksFor) || mayBeDanger(said) || quietWishIn(said) || said.includes('过敏')) return null
  if (egress(said) || phoneNoteReplaceOf(said)) return null
  const isDelayed = clauses.every(isDelay)
  // It is a secret of its own.
  if (!isDelayed && (phoneNoteOf(said) || (last.awaited !== 'message' && mustStay(said)))) return null
  const isNote = last.isNote || KEEPS_TOO.test(said)
  // The secret may still come behind 你准备好了吗 and 我去拿老花镜.
  lastKept.set(identity, { ...last, isNote })
  const words = spokenDigits(withoutCourtesy(said))
  if (last.awaited === 'message' ? isDelayed : !isCodeFor(last, said, words)) return null
  const text = `${trimMarksEnd(last.text, CLAUSE_MARKS)}${/[\d一二三四五六七八九十]/.test(last.text) ? '，' : '：'}${said}`
  const draft = { ...draftOf('device', text, said), egress: false, insteadOf: last.text }
  const awaited = last.awaited === 'message' ? awaitedBehind(said) : 'more'
  lastKept.set(identity, { text: draft.text, isNote, awaited, at: Date.now() })
  // Whoever cries may leave out the 我: 继父晚上进屋
  const isOfThing = !SOMEONE.test(said) && (isNote || /.(?<![躺倒坐站])[在放藏压塞]/.test(said))
  const tellsOfSomeone = !isOfThing && (!holdsValue(words) || besideValue(words).length > 6)
  return { draft, isNote, tellsOfSomeone }
}
