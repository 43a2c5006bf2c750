import { askedIn } from '@/companion/language/besides'
import { CLAUSE_MARKS, clausesOf, clausesWithMarks, trimMarksEnd } from '@/companion/language/clauses'
import { hasErrand, partsOf } from '@/companion/language/errands/errands'
import { anyOf, everyOf } from '@/companion/language/patterns'
import { isQuietRequest } from '@/companion/language/quietWish'
import { RELATIVE } from '@/companion/language/relatives'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { HUSHED, IN_THE_DARK, SECRECY, TO_STAFF } from './secrecyWords'

// Does somebody tell 豆卷 what is not to get out? People say that in countless ways, so a sign of it is enough wherever
// something is told beside it. That is cheap: an order or a question to the restaurant is taken out of the text, and
// answered as if it had been said alone.

const NUMBER = '[\\d一两二三四五六七八九十半俩仨]'
const UNIT = '[份碗串杯盘壶瓶听罐笼屉]'
const WANTS = `(?<![出起])[来要点订加上整弄]${NUMBER}?(?:${UNIT}|[只个](?!人|字|月|小时|钟头|电话))`
/** 给我妈打电话 is for her. */
const FOR_ME = `[给帮]我(?!${RELATIVE})`
/** Speech has few marks: 冰奶茶少糖我没去补课, 就说我在上课先来瓶汽水 */
const BEGINS = everyOf(
  `(?<=[^帮给替跟和对问让叫喊醒陪教把被在到是像，,。！!？?；;\\s])(?=[我俺](?!们|的)|${FOR_ME}|(?<![先再我])[先再]?来${NUMBER}?${UNIT})`,
)

const piecesOf = (text: string) =>
  clausesOf(text.replace(SECRECY, '，').replace(BEGINS, '，')).map((piece) => piece.trim())

const FOOD = '[吃喝菜饭面汤肉羊茶奶粥饺饼酒辣餐堡排糕]|沙拉|薯条'
/** 来份手把肉, 手把肉一份, 羊肉面, 少糖. 找到一份工作 is none. */
const ORDER = anyOf(
  `^(?:${FOR_ME})?(?:(?!我)[^吃喝藏了着]){0,8}${WANTS}[^了着]*$`,
  `^(?=.*(?:${FOOD}))[^吃喝藏了着是有在底里]*(?:${NUMBER}${UNIT}|[大中小]份)[^了着]*$`,
  `^(?=..)(?:[^是有在用的了过不没我俺他她吃喝戒做卖买此这]{1,6}(?:[肉汤茶面饭饼粥串堡腿糕酪]|薯条|沙拉)(?:${NUMBER}[个张只])?)?(?:[少多不别免][放加要]?[糖辣冰葱盐香菜]+|打包(?:带走)?|堂食|送[到去来楼].*)*$`,
)
const QUESTION = /[吗么不没]$|(.)[不没]\1|(?:[哪啥咋]|什么|谁(?!$))(?![都也])|几[点个份块]|怎么|多少/
/** 糖尿病能吃啥 is about the speaker. */
const OF_RESTAURANT = anyOf(
  `你们|你家|菜单|[开关]门|包[间厢]|师傅|^(?!.*能[吃喝不]).*(?:(?:${FOOD}).*(?:有|多少|几)|有.*(?:${FOOD}))`,
)
const HAS_FOOD = new RegExp(FOOD)
/** 来一壶 needs no food to be named; 查出来个结节 orders none. */
const ONLY_ORDERS = new RegExp(`^(?:${FOR_ME}|[先再就那也还请想快]|麻烦|顺便|然后)*${WANTS}`)
/** The speaker's own matters, or somebody else's. 给我来碗汤 is none. */
const PRIVATE = anyOf(
  RELATIVE,
  '(?<![帮给替])[我俺咱](?!要|想[要吃喝点])',
  '查出|[他她它谁偷瞒病癌瘤药孕血]|人家|别人|[这那]事',
)

const isRequest = (piece: string) => ORDER.test(piece) || hasErrand(piece)
const asks = (piece: string) => ORDER.test(piece) || QUESTION.test(piece) || askedIn(piece).length > 0
/** 以后说话大点声, 每天中午催我去练车 */
const HINTS = anyOf(WANTS, FOR_ME, '[叫喊催][我俺]|^叫|点声|提醒|闹钟|^请|以后|往后|每天|说话|想[吃喝]|你就(?![别是])')
/** Rather once too often. */
const mayAsk = (piece: string) => piece.length > 2 && (asks(piece) || HINTS.test(piece))

/** It says nothing of a secret, and only the server can answer it. */
const isForRestaurant = (piece: string) =>
  !PRIVATE.test(piece) &&
  !hasErrand(piece) &&
  ((ORDER.test(piece) && (HAS_FOOD.test(piece) || ONLY_ORDERS.test(piece))) ||
    (asks(piece) && !/[了过着](?![吗没])/.test(piece) && (QUESTION.test(piece) ? OF_RESTAURANT : HAS_FOOD).test(piece)))

/** 给老婆一个惊喜, 你是我的小闺蜜, 以后说话短一点, 我不吃香菜 */
const WISHES = /^(?:你(?!们)|我?[不爱]吃|(?:以后|说话|变成)(?!.*我)|[给帮替把想要来订][^了过是有记]*$)/
const substanceOf = withoutSmallWords(
  '体重|数据|刚才说的|但是|不过|会|也|我(?:说(?:什么|过)?|跟你讲)?的?[话事]|[这那][话事]|[我你俺]',
)

/** 我病了, 我离了 */
const IS_SHORT_NEWS = /^[我俺咱](?!们|知道|[饿来胖瘦]|回来).{1,3}了/

/** In doubt a piece tells something. */
function tells(piece: string): boolean {
  if (partsOf(piece).some(({ errand }) => errand?.kind === 'note')) return true
  if (isForRestaurant(piece) || WISHES.test(piece)) return false
  const onlyAsks = asks(piece) && piece.length < 12 && !/[我俺咱].+[了过]|着/.test(piece)
  return !onlyAsks && (IS_SHORT_NEWS.test(piece) || substanceOf(piece).length > 1)
}

const REACH = 500

/** The text tells something that may not be passed on. 别告诉别人，我想吃手把肉 orders, and 别告诉别人我坐哪桌 tells nothing. */
export function tellsSecret(said: string): boolean {
  // Whoever writes so much says first or last that it is a secret. The words between would keep a cheap phone busy.
  const text = said.length > 2 * REACH ? `${said.slice(0, REACH)}，${said.slice(-REACH)}` : said
  if (TO_STAFF.test(text)) return false
  if (IN_THE_DARK.test(text)) return true
  const pieces = piecesOf(text)
  if (HUSHED.test(text) && !pieces.some(mayAsk)) return true
  if (text.search(SECRECY) < 0 || !pieces.some(tells)) return false
  if (pieces.some((piece) => PRIVATE.test(piece) && !hasErrand(piece))) return true
  // 我要念经了，半个钟头别打岔 hides nothing.
  const others = clausesWithMarks(text).filter((clause) => !isQuietRequest(clause))
  return others.join('').search(SECRECY) >= 0
}

/** What is asked for beside what is told, as far as that is sure. */
export const requestsIn = (text: string): string[] => piecesOf(text).filter(isRequest)

/** Something else may be asked for, too. */
export const mayAskMore = (text: string): boolean => piecesOf(text).some((piece) => mayAsk(piece) && !isRequest(piece))

export interface Parted {
  /** What else was asked for, and says nothing of the secret. */
  asked: string
  /** All the rest. */
  kept: string
}

const DOUBLE_PAUSES = new RegExp(`(^|[${CLAUSE_MARKS}])[，\\s]+`, 'g')

export function partsOfSecret(text: string): Parted {
  const asked = tellsSecret(text) ? piecesOf(text).filter(isForRestaurant) : []
  const rest = asked.reduce((left, piece) => left.replace(piece, '，'), text)
  // It is shown to the speaker: no pause stands twice.
  const kept = trimMarksEnd(rest.replace(DOUBLE_PAUSES, '$1'), CLAUSE_MARKS)
  return tellsSecret(kept) ? { kept, asked: asked.join('，') } : { kept: text, asked: '' }
}

/** The text without the words that keep it secret, for whoever reads what else it asks for. */
export const withoutSecrecy = (text: string): string => (tellsSecret(text) ? text.replace(SECRECY, '，') : text)
