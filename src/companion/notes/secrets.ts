import { askedIn, isOrder, isQuestion, spokenClauses } from '@/companion/language/asking'
import { CLAUSE_MARKS, clausesWithMarks, trimMarksEnd } from '@/companion/language/clauses'
import { hasErrand, partsOf } from '@/companion/language/errands/errands'
import { anyOf } from '@/companion/language/patterns'
import { isQuietRequest, quietWishIn } from '@/companion/language/quietWish'
import { RELATIVE } from '@/companion/language/relatives'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { HUSHED, IN_THE_DARK, SECRECY } from './secrecyWords'

// Does somebody tell 豆卷 what is not to get out? People say that in countless ways, so a sign of it is enough wherever
// something is told beside it. That is cheap: an order or a question to the restaurant is taken out of the text, and
// answered as if it had been said alone.

const piecesOf = (text: string) => spokenClauses(text.replace(SECRECY, '，'))

const FOOD = '[吃喝菜饭面汤肉羊茶奶粥饺饼酒辣餐堡排糕]|沙拉|薯条'
/** 羊肉面, 少糖 */
const ONLY_NAMES =
  /^(?=..)(?:[^是有在用的了过不没我俺他她吃喝戒做卖买此这]{1,6}(?:[肉汤茶面饭饼粥串堡腿糕酪]|薯条|沙拉)(?:[\d两三四五六七八九十]+[个张只])?)?(?:[少多不别免][放加要]?[糖辣冰葱盐香菜]+|打包(?:带走)?|堂食|送[到来]?(?:.{0,3}(?:桌|楼[上下]?|门口|前台|公司)|家))*$/
/** 糖尿病能吃啥 is about the speaker. */
const OF_RESTAURANT = anyOf(
  `你们|你家|菜单|[开关]门|包[间厢]|师傅|^(?!.*能[吃喝不]).*(?:(?:${FOOD}).*(?:有|多|几)|有.*(?:${FOOD}))`,
)
/** Also 再来一壶, but not 找到一份工作 */
const HAS_FOOD = new RegExp(`${FOOD}|[壶碗杯瓶笼]|[来加点]一?份`)
/** The speaker's own matters, or somebody else's. 给我来碗汤 and 给孩子来碗汤 are none. */
const PRIVATE = anyOf(
  `(?<!给)(?:${RELATIVE})`,
  '(?<![帮给替算])[我俺咱](?!$|要|想[要吃喝点])',
  '查出|[他她它谁偷瞒病癌瘤药孕血]|人家|别人|[这那]事',
)

const isAsked = (piece: string) => ONLY_NAMES.test(piece) || askedIn(piece).length > 0

/** It says nothing of a secret: an order, a question to the restaurant or a wish for quiet. */
const mayLeave = (piece: string) =>
  !PRIVATE.test(piece) &&
  (ONLY_NAMES.test(piece) ||
    (piece.length < 10 && quietWishIn(piece)?.asked === '') ||
    (isAsked(piece) &&
      !/[了过着藏底昨](?![吗没])|每天/.test(piece) &&
      (isOrder(piece) || !isQuestion(piece) ? HAS_FOOD : OF_RESTAURANT).test(piece)))

/** 给老婆一个惊喜, 你是我的小闺蜜, 以后说话短一点, 我不吃香菜 */
const WISHES = /^(?:你(?!们)|我?[不爱]吃|(?:以后|说话|变成)(?!.*我)|[给帮替把想要来订][^了过是有记]*$)/
const substanceOf = withoutSmallWords(
  '体重|数据|刚才说的|但是|不过|会|也|我(?:说(?:什么|过)?|跟你讲)?的?[话事]|[这那][话事]|[我你俺]',
)

/** 我病了, 我离了 */
const IS_SHORT_NEWS = /^[我俺咱](?!们|知道|[饿来胖瘦]|回来|体重).{1,3}了/
/** Speech has few marks: 我喜欢小李来份手把肉 tells something before it orders. */
const TELLS_FIRST = /[我俺咱].+[了过]|^[我俺咱][^来点要想今晚]{3,}[来点要]|[着昨]|想.+了/

/** In doubt a piece tells something. */
function tells(piece: string): boolean {
  if (partsOf(piece).some(({ errand }) => errand?.kind === 'note')) return true
  if (mayLeave(piece) || WISHES.test(piece)) return false
  const onlyAsks = isAsked(piece) && piece.length < 12 && !TELLS_FIRST.test(piece)
  return !onlyAsks && (IS_SHORT_NEWS.test(piece) || substanceOf(piece).length > 1)
}

const REACH = 500

/** The text tells something that may not be passed on. 别告诉别人，我想吃手把肉 orders, and 别告诉别人我坐哪桌 tells nothing. */
export function tellsSecret(said: string): boolean {
  // Whoever writes so much says first or last that it is a secret. The words between would keep a cheap phone busy.
  const text = said.length > 2 * REACH ? `${said.slice(0, REACH)}，${said.slice(-REACH)}` : said
  if (IN_THE_DARK.test(text)) return true
  const pieces = piecesOf(text)
  if (HUSHED.test(text) && !pieces.some(isAsked)) return true
  if (text.search(SECRECY) < 0 || !pieces.some(tells)) return false
  if (pieces.some((piece) => PRIVATE.test(piece) && !hasErrand(piece))) return true
  // 我要念经了，半个钟头别打岔 hides nothing.
  const others = clausesWithMarks(text).filter((clause) => !isQuietRequest(clause))
  return others.join('').search(SECRECY) >= 0
}

/** What is asked for beside what is told. 记上 is too little to be named. */
export const requestsIn = (text: string): string[] =>
  piecesOf(text).filter((piece) => piece.length > 2 && isAsked(piece))

export interface Parted {
  /** What else was asked for, and says nothing of the secret. */
  asked: string
  /** All the rest. */
  kept: string
}

const DOUBLE_PAUSES = new RegExp(`(^|[${CLAUSE_MARKS}])[，\\s]+`, 'g')

export function partsOfSecret(text: string): Parted {
  const asked = tellsSecret(text) ? piecesOf(text).filter(mayLeave) : []
  const rest = asked.reduce((left, piece) => left.replace(piece, '，'), text)
  // It is shown to the speaker: no pause stands twice.
  const kept = trimMarksEnd(rest.replace(DOUBLE_PAUSES, '$1'), CLAUSE_MARKS)
  return tellsSecret(kept) ? { kept, asked: asked.join('，') } : { kept: text, asked: '' }
}

/** The text without the words that keep it secret, for whoever reads what else it asks for. */
export const withoutSecrecy = (text: string): string => (tellsSecret(text) ? text.replace(SECRECY, '，') : text)
