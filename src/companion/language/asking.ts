import { CLAUSE_MARKS, withPausesMarked } from './clauses'
import { type Part, partsOf } from './errands/errands'
import { isOrderTalk, ordersDishes } from './orderTalk'
import { anyOf, upTo } from './patterns'
import { RELATIVE } from './relatives'

// Which clauses of a text ask something, which want something done, and which only tell? 来碗羊汤，我妈住院了，大车能停门口不
// has an order, news and a question.

/** Speech has no question marks: 够四个人吃不, 下雪了没, 莜面咋蒸才不粘. 什么都行 and 谁也别说 ask nothing. */
const QUESTION = anyOf(
  '.[?？]|.[吗么]$|(?:[能会有是够行好放开下到]|可以).{0,20}不$|(?<![还都就])没有?$|是.{1,20}还是|(?:星期|周)几|(?<![不没].{0,2}|[好十])几(?:[点度号块个份]|来着)|还没[到好来做].{0,2}$',
  '(?<!没)(?:啥(?!的)|什么|怎[么样]|咋|哪(?!怕|是)|谁(?!$)|(?<=[是找])谁|多[少大久长远高])(?!.{0,5}[都也])|([^动时考好行成中对可还])[不没]\\1',
)
/** 行不 asks nothing of its own, and 别问我是谁, 爱咋咋地 and 有啥吃啥 nothing at all. */
const ASKS_NOTHING = /^(?:[行好中成对]|可以)(?:[吗不]|不[行好中成])?[?？]*$|^别|(啥|什么|怎么|咋|哪|谁|多少).?\1/

export const isQuestion = (clause: string): boolean => QUESTION.test(clause.trim()) && !ASKS_NOTHING.test(clause.trim())

const ORDERS =
  /^(?:[再先就那我想]|顺便|然后|请|麻烦你?|今[天晚]|[帮给](?:[他她]们?|我?们)?)*(?:[来点加要买整订]|上(?!个?[班学课次周月])|打包|下单|结账|付款)(?!.?[了过的])/
/** 来俩馅饼, 要两个大的. No dish has to be known by name, but 要两个小时 orders none. */
const COUNTS =
  /[来点加要买整上订换](?:[俩仨瓶罐听只]|[小大]份|[\d一两三四五六七八九十]+[个张块串只瓶听罐袋盒笼屉份])(?!人|月|小时|钟头|星期|礼拜|电话)/
/** 羊排两份 and 孩子醒了 两碗汤, and not 吃了两份 */
const HOW_MANY =
  /(?:^|(?<![吃喝]了?)\s)[^吃喝了过着是有天]{0,8}(?:[\d一两二三四五六七八九十半]+[大小]?[份碗瓶杯串罐壶屉盘锅盒袋包]|(?<![\d一二三四五六七八九十百])[一两二三四五半]斤)/

export const isOrder = (clause: string): boolean =>
  ordersDishes(clause) || HOW_MANY.test(clause) || (ORDERS.test(clause) && (COUNTS.test(clause) || isOrderTalk(clause)))

/** What 豆卷 or the restaurant is to do, besides errands and orders that are understood. */
const REQUEST = anyOf(
  '(?<!别.{0,4})推荐(?!的)|走起|自然醒|懒觉|管我叫|以后.{0,4}叫(?![他她])|给你改|说得?[快慢]|说话.{0,5}[点些轻]|[大小轻]点儿?声|[说吱]一声$',
  '(?<!不)[想要][吃喝]|饿|送(?:过来|到|上门)(?!了)|记(?:上|一[下笔])|预[订定约]|[送端拿弄整留订定换][一两大小]?[份碗壶个点些]',
  '^(?!.*(?:别|不[用要必动])).*(?:闹钟|提醒|[点分半刻]钟?[十\\d一二三四五]*(?:[你再要]|照常|准时)*(?:[叫喊震催]我|再叫|响))',
  '^(?:[再先那就]|请|麻烦你?|顺便|豆卷|你(?=[帮给替])|[以往]后|[今明每]天|[早晚]上|[中下]午)*(?:[帮给替]我(?!.{0,4}[了过][一两个条份])..|你?[叫喊催]我|[把将]|打开|取消|(?!放[学假]|教练)[放讲念唱查搜写跳教删关]|看看|导航|打电话)',
)
/** 给我爹过寿呢, 谢谢你提醒我 and 念叨一路了 only tell; 把灯关了 asks. */
const TELLS = /^(?:多?谢|(?!取消|[把将帮给]|麻烦).*了$)|呢$/

const isRequest = (clause: string): boolean =>
  isOrder(clause) || (clause.length > 1 && REQUEST.test(clause) && !TELLS.test(clause))

/** A question, an order or a request. */
export const asks = (clause: string): boolean => isQuestion(clause) || isRequest(clause)

/** 我今天七点起床 is told, and 两点提醒我开会 asked for, though its time is open. */
const CALLS = /[叫喊催醒]|闹钟/
/** Speech has few marks, and something new begins at these words. */
const BEGINS = new RegExp(
  `(?<![帮给替跟和对问让叫喊醒陪教把被到像说能就都也还可那别不用有钟\\s${CLAUSE_MARKS}])(?:${[
    // 脖子疼你帮我写个请假条
    `(?<=[^${CLAUSE_MARKS}]{3})(?<![你您再卷烦便会谁请谢妈爸哥姐弟妹婆公友他她们人师])(?=(?:豆卷|[你您再]|麻烦|[顺随]便)*(?:[帮替]我|给我[写编讲念唱想查推教])(?!.{0,4}[了过的]))`,
    // 这碗打碎了给我来份薯条
    `(?<=[了没在是着吗吧写]${upTo(10)})(?=[给帮]我(?!${RELATIVE})|(?<![先再我])[先再]?来[\\d一两二三四五六七八九十半俩仨]?[份碗串杯盘壶瓶听罐笼屉])`,
    // 冰奶茶少糖我没去补课
    `(?<=[^${CLAUSE_MARKS}]{3})(?=[我俺](?!们|的)(?:[没在是刚]|${upTo(6)}[了着])|还有[我啊]|另外[我还])`,
    // 半小时后叫我我在仓库睡觉呢
    '(?<=[叫喊催]醒?[我俺](?:起[床来]|一[声下])?)(?=[我俺])',
  ].join('|')})`,
  'g',
)
/** Each with its question mark alone. */
const CLAUSE = new RegExp(`[^${CLAUSE_MARKS}]+[?？]*`, 'g')

/** The clauses of what is spoken, where pauses and new beginnings stand for marks. */
export const spokenClauses = (text: string): string[] =>
  (withPausesMarked(text).replace(BEGINS, '，').match(CLAUSE) ?? []).map((clause) => clause.trim())

/** What a part asks for: its errand, or those of its clauses that `isAsked` knows. */
export const askedInPart = ({ text, errand, isSure }: Part, isAsked = asks): string[] =>
  errand ? (isSure || CALLS.test(text) ? [text] : []) : spokenClauses(text).filter(isAsked)

/** What a text asks for or asks about, without all that it only tells. */
export function askedIn(text: string): string[] {
  const parts = partsOf(text)
  // Without an errand, the 不 of 大车能停门口不 is no mere politeness.
  return parts.some(({ errand }) => errand)
    ? parts.flatMap((part) => askedInPart(part))
    : spokenClauses(text).filter(asks)
}
