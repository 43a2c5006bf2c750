import { partsOf } from '@/companion/language/errands/errands'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { type TimePhrase, withoutSpans } from '@/companion/language/times/findTimeWords'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { momentOf } from '@/companion/language/times/moment'
import { menuOf } from '../ordering/menu'
import { withoutAddress } from './address'
import { AMOUNT, COUNT, DISH, formulas, PORTIONS } from './formula'
import { DISHES } from './grammar'
import { clausesIn, wishesDish } from './reading'
import type { Asked } from './reply'

// Tells a meal that is booked ahead from what is wished for now: 预约明晚七点两份羊排 puts nothing into today's basket. A later
// time is the meal's where its clause says nothing else, or tells of coming, eating, guests or keeping the food. Where it
// tells of anything else, as in 八点的火车，先来碗羊肉汤, it is a mere remark.

const BOOKS = /(?:预[约订定]|提前[约订定])(?![了过好的])/
export const BREAKFAST = /早[点餐饭]/
/** What people eat together at. */
const OCCASION = /聚餐|[聚年]会|请客|生日|[宴席寿婚]|派对|团建|满月/
/** Food without a name */
const MEAL = new RegExp(`[早午中晚][点餐饭]|下午茶|夜宵|${OCCASION.source}`)
/** No table can be booked here, but what is to be eaten there can. */
export const SEAT = /座|位|桌|包[间厢房]|[\d一二两三四五六七八九十]个?人/
const ARRIVES = /到|过[来去]|[来去]?[取拿店]里?/g
/** Whoever says so isn't eating yet. */
const KEEPS = new RegExp(`${OCCASION.source}|[订留备](?!了)|过去|客人|包[间厢房]`)
const OF_MEAL = new RegExp(
  `${KEEPS.source}|[餐饭]|过来|到(?=\\P{L}*$|店|你|这)|来(?!${PORTIONS})|[取拿喝位]|吃(?!完)|个人|你们|的话|要是|如果`,
  'u',
)
const FOR_NOW = /现在|这会儿|[先再]来/
/** Behind a time: 周末好 greets, 三点了 and 过年不回来 tell, and 来份羊排，明天再来 says goodbye. */
const IS_NO_BOOKING = new RegExp(`^好|^多?了|来过|不[回过]?来|[再还]来(?!${PORTIONS})`)

/** Whoever is there so soon finds the meal ready only if it is cooked now. */
const SOON_MS = 2 * 3_600_000

/** The 两 of 七点两份 is no minute, and 帮我点两份 names no time. */
const AMOUNT_BEHIND_TIME = new RegExp(
  `(?<=[\\d一二两三四五六七八九十点][点分刻半]\\s*)(?=${COUNT}(?:${PORTIONS}|[位人]))`,
  'g',
)
export const withAmountsApart = (text: string) => text.replace(AMOUNT_BEHIND_TIME, '的')
/** The 23号 of 花园街23号 is no day, nor is that of 送到苇溪庄23号. In 送到公司23号 it is one. */
const HOUSE =
  /(?<=[路街巷道区园院苑村]|[送寄]到(?!我|公司|单位|学校|办公室)\p{Script=Han}{2,12}(?<!家))[\d一二三四五六七八九十]+号/gu
export const withHousesCovered = (text: string) => text.replace(HOUSE, (words) => '□'.repeat(words.length))

const IS_ORDER = new RegExp(`${AMOUNT}°*${DISH}|${DISH}°*${AMOUNT}|[+&=]${AMOUNT}`)
const besideMeal = withoutSmallWords('[才来去送吃喝用做留预约定]|估计|提前|准?备')

/** 今晚 and 中午 without an hour are for now. */
function isLater(time: TimePhrase, now: Date, soonMs: number): boolean {
  const { days, clock, minutesLater } = time
  const at = momentOf(time, now)
  if (!at) return days === null
  return (!!days || !!clock || !!minutesLater) && at.getTime() - now.getTime() > soonMs
}

/** `open`: it may be for then or for now. */
type When = 'ahead' | 'open' | 'now'

function clauseOf({ phone: { now } }: Asked, { rewrite, dish }: ReturnType<typeof formulas>, text: string) {
  const isErrand = partsOf(text, now).some(({ errand }) => errand)
  const times = isErrand ? [] : timePhrasesOf(withHousesCovered(text), now)
  const rest = withoutSpans(text, times)
  const said = times[0] ? withoutAddress(rest, dish).text : rest
  const unmoved = said.replace(ARRIVES, '')
  const signs = rewrite(unmoved)
  const beside = besideMeal(signs.replace(MEAL, '')).replace(/[^\p{L}\p{N}]/gu, '')
  const books = !isErrand && BOOKS.test(text)
  const hasFood = !!signs.match(DISHES) || MEAL.test(rest)
  // 朋友六点到
  const isOfOthers = /^\/|\/[到过]/.test(rewrite(said))
  const isPlain = !beside && !isOfOthers
  const later = times.find((time) => isLater(time, now, isPlain && unmoved === said ? 0 : SOON_MS))
  const isOtherDay = !!later && later.days !== undefined && later.days !== 0

  function whenOf(): When | undefined {
    if (isErrand) return 'now'
    if (books) return 'ahead'
    const behind = text.slice(later?.end)
    const mayBook = later && !IS_NO_BOOKING.test(behind) && !/现在[都才]?$/.test(text.slice(0, later.start))
    if (mayBook && isPlain) return 'ahead'
    if (FOR_NOW.test(text) || times.some((time) => time.days === 0 && time !== later)) return 'now'
    const isMine = isOtherDay || !(isOfOthers || behind.startsWith('前'))
    return mayBook && isMine && OF_MEAL.test(text) ? 'open' : undefined
  }
  return {
    text,
    when: whenOf(),
    hasFood,
    orders: books || IS_ORDER.test(signs) || (hasFood && /[约订送取留]/.test(rest)),
    isOtherDay,
    keeps: KEEPS.test(rest),
    /** 预约明天十点剪头发，来份薯条: the fries are for now. */
    isOther: books && !hasFood && !!beside && !SEAT.test(beside),
  }
}

/**
 * The clauses that book ahead, and all others. It stays open whether 明晚我们公司聚餐要十份羊肉饭 is for now; that is never put
 * into today's basket unasked.
 */
export function splitAhead(asked: Asked): { ahead: string; now: string; isOpen?: boolean } {
  const { text, phone, world } = asked
  const nothing = { ahead: '', now: text }
  if (!BOOKS.test(text) && !timePhrasesOf(text, phone.now)[0]) return nothing
  const signsFor = formulas(menuOf(world).dishes)
  const clauses = clausesIn(withAmountsApart(text)).map((clause) => clauseOf(asked, signsFor, clause))

  let last: When = 'now'
  let isOtherDay = false
  const whens = clauses.map((clause) => {
    isOtherDay = clause.when !== 'now' && (isOtherDay || clause.isOtherDay)
    // 周六有球赛，啤酒十瓶，给我们留着
    const when = clause.when ?? (clause.keeps && isOtherDay ? 'open' : last)
    last = clause.isOther ? 'now' : when
    return when
  })
  const first = whens.findIndex((when) => when !== 'now')
  if (first < 0) return nothing
  const booked = clauses.filter((_, at) => whens[at] !== 'now')
  // 两份手把肉，一份薯条，明天中午来取
  if (!booked.some(({ hasFood, isOther }) => hasFood || isOther)) {
    for (let at = first - 1; clauses[at] && !clauses[at]?.when; at--) whens[at] = 'open'
  }
  const textOf = (isAhead: boolean) =>
    clauses.flatMap(({ text }, at) => ((whens[at] !== 'now') === isAhead ? text : [])).join('')
  const ahead = textOf(true)
  const isOpen = !whens.includes('ahead')
  const isWish = (!isOpen && booked.some(({ orders }) => orders)) || wishesDish(asked, ahead)
  return isWish ? { ahead, now: textOf(false), isOpen } : nothing
}
