import { ORDERS_DISHES } from './placesOrder'
import { negatedOrQuoted } from './stance'

// Telling talk about food and the basket from everything else.

const PUNCTUATION = /[\s，。！？!?,.、~～]/g
const FILLERS = /^(?:[喂嗯啊呃哎]|[那这]个|听(?:清楚|见|到)了?吗|听得见吗|你听着|我是?说|我跟你说|你听我说|豆卷)+/

export const withoutPunctuation = (text: string): string => text.replace(PUNCTUATION, '')

/** The words alone: no punctuation, no blanks, and none of the sounds with which people begin to speak. */
export const cleanUtterance = (text: string): string => withoutPunctuation(text).replace(FILLERS, '')

export const STARTS_WITH_YES = /^(?:[要好嗯行]|可以|看看|看一?下|ok)/i

export const NOTE_WORDS = /提醒|记[的过着下住]|记一下|帮我记|备忘|随手记|闹钟|叫醒|起床|生日|纪念日|别忘了/

const NOT_FOOD_TALK = /(?:[别不][提聊说]|不想|不要|别跟我说|先别)(?:[吃喝菜]|点餐)|心情不好|难过|睡不着|陪我/
// Else the 点的 of 短一点的 and of 七点的闹钟 would read as something ordered.
const COMPARATIVES = /(?:[短长慢快多少晚早大小轻重软硬淡浓甜咸好远近高低]|温柔|简单)?一点儿?的?/g
const HOUR = /(?<=[\d零一二两三四五六七八九十])点的/g
const STRONG_ORDER_WORDS = /购物车|篮子|菜|单|汉堡|点的|买的/
const NO_ORDER_OF_FOOD = /简单|单[独位元词车干]|[名清账床被]单/g
const ORDER_WORDS = [
  /购物车|篮子|菜|[下订买]单|结账|付款|支付|外卖|打包|堂食|店里/,
  /汉堡|薯条|奶茶|咖啡|羊排|肉串|饮料|套餐|[早午晚]饭|宵夜|好吃/,
  /点的|买的|要的那|(?:来一?|要一)[个份杯碗串]|[少多加]一[个份杯]|再来|老样子/,
  /(?:[要来点买啥]|什么|推荐)点?[吃喝]的/,
]

function hasStrongOrderWord(words: string): boolean {
  // A 单子 that one is to be reminded of is a slip of paper.
  const lastReminder = Math.max(0, words.lastIndexOf('提醒'))
  const rest = words.slice(0, lastReminder).replace(/单子/g, '') + words.slice(lastReminder)
  return STRONG_ORDER_WORDS.test(rest.replace(NO_ORDER_OF_FOOD, ''))
}

export function isOrderTalk(text: string): boolean {
  if (NOT_FOOD_TALK.test(text)) return false
  const words = cleanUtterance(text).replace(COMPARATIVES, '').replace(HOUR, '')
  return hasStrongOrderWord(words) || (ORDER_WORDS.some((order) => order.test(words)) && !NOTE_WORDS.test(words))
}

export const ordersDishes = (clause: string): boolean => ORDERS_DISHES.test(clause) && !NOTE_WORDS.test(clause)

const CLEAR_REQUESTS = [
  /(?:清[空掉]|(?:全部?|都)删|[都全]不要)了?.{0,4}(?:购物车|篮子)/,
  /(?:购物车|篮子)里?的?(?:东西|菜|吃的)?(?:全部?|都)?(?:给我)?(?:删[掉了除]|清[空掉]|不要了|[去拿倒]掉)/,
]
const CLEAR_KEYWORDS = /清[空掉了]|(?:全部?|都)删|[都全]不要|删[掉了除]|不要了|[去拿倒]掉/

/** The user asks, in their own words and without taking it back, to empty the basket. */
export function isCartClear(text: string): boolean {
  const words = cleanUtterance(text)
  return CLEAR_REQUESTS.some((request) => request.test(words)) && !negatedOrQuoted(text, CLEAR_KEYWORDS)
}
