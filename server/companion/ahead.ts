import { clausesWithMarks } from '@/companion/language/clauses'
import { partsOf } from '@/companion/language/errands/errands'
import { withoutSmallWords } from '@/companion/language/smallWords'
import type { TimePhrase } from '@/companion/language/times/findTimeWords'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { momentOf } from '@/companion/language/times/moment'
import { menuOf } from '../ordering/menu'
import { withoutAddress } from './address'
import { AMOUNT, COUNT, DISH, formulas, PORTIONS } from './formula'
import { DISHES } from './grammar'
import { wishesDish, withoutTimes } from './reading'
import type { Asked } from './reply'

// Tells a meal that is booked ahead from what is wished for now. 预约明晚七点两份羊排 puts nothing into today's basket. A time
// books only where its clause says nothing but time, dish, amount, fetching and booking. Any other word makes it a remark:
// 八点的火车，先来碗羊肉汤.

const BOOKS = /(?:预[约订定]|提前[约订定])(?![了过好的])/
export const BREAKFAST = /早[点餐饭]/
/** Food without a name, and what people eat together at. */
const MEAL = /[早午中晚][点餐饭]|下午茶|夜宵|聚[餐会]|请客|过生日|宴|派对|团建|婚|满月/
/** No table can be booked here, but what is to be eaten there can. */
export const SEAT = /座|位|桌|包[间厢房]|[\d一二两三四五六七八九十]个?人/
const ARRIVES = /到|过[来去]|[来去]?[取拿店]里?/g
const FOR_NOW = /现在|这会儿|[先再]来/
/** Behind a time: 周末好 greets, 三点了 tells, and 来份羊排，明天再来 says goodbye. */
const IS_NO_BOOKING = new RegExp(`^好|了|[再还]来(?!${PORTIONS})`)
/** Beside another day, who orders may mean that day: 后天老板请客, 后天要考试，订两份羊排 and 后天中午三楼要十份羊肉饭. */
const MAY_BE_THEN = new RegExp(`${MEAL.source}|过[来去]|们店|[订留备](?!了)`)
const WANTS = new RegExp(`[要带]${PORTIONS}`)

/** Whoever is there so soon finds the meal ready only if it is cooked now. */
const SOON_MS = 2 * 3_600_000

/** The 两 of 七点两份 is no minute. */
const AMOUNT_BEHIND_TIME = new RegExp(`(?<=[点分刻半])(?=${COUNT}(?:${PORTIONS}|[位人]))`, 'g')
export const withAmountsApart = (text: string) => text.replace(AMOUNT_BEHIND_TIME, '的')
/** The 23号 of 花园街23号 is no day. */
const HOUSE = /(?<=[路街巷道区园院苑村])\d+号/g
export const withHousesCovered = (text: string) => text.replace(HOUSE, (words) => '□'.repeat(words.length))

const IS_ORDER = new RegExp(`${AMOUNT}°*${DISH}|${DISH}°*${AMOUNT}|[+&=]${AMOUNT}`)
const besideMeal = withoutSmallWords('[来去送吃预约定]|提前|准?备')

/** 今晚 and 中午 without an hour are for now. */
function isLater(time: TimePhrase, now: Date, arrives: boolean): boolean {
  const { days, clock, minutesLater } = time
  const at = momentOf(time, now)
  if (!at) return days === null
  return (!!days || !!clock || !!minutesLater) && at.getTime() - now.getTime() > (arrives ? SOON_MS : 0)
}

function clauseOf({ phone: { now } }: Asked, { rewrite, dish }: ReturnType<typeof formulas>, text: string) {
  const isErrand = partsOf(text, now).some(({ errand }) => errand)
  const times = isErrand ? [] : timePhrasesOf(withHousesCovered(text), now)
  const [time] = times
  const rest = withoutTimes(text, times)
  const said = time ? withoutAddress(rest, dish).text : rest
  const unmoved = said.replace(ARRIVES, '')
  const signs = rewrite(unmoved)
  const beside = besideMeal(signs.replace(MEAL, '')).replace(/[^\p{L}\p{N}]/gu, '')
  const hasDish = !!signs.match(DISHES)
  const isCounted = IS_ORDER.test(signs)
  const hasFood = hasDish || isCounted || MEAL.test(rest)
  const behindTime = time ? text.slice(time.end) : ''
  // 朋友六点到
  const isOfOthers = /^\/|\/[到过]/.test(rewrite(said))
  const isRemark = beside || isOfOthers || IS_NO_BOOKING.test(behindTime)
  return {
    text,
    isErrand,
    hasFood,
    hasTime: !!time,
    /** What else it is about: a seat, a haircut. */
    object: hasDish ? '' : beside,
    orders: isCounted || (hasFood && /[约订送取留]/.test(rest)),
    books: !isErrand && BOOKS.test(text),
    isAhead: !!time && !isRemark && isLater(time, now, unmoved !== said),
    isToday: time?.days === 0,
    isOtherDay: time?.days === null || (time?.days ?? 0) > 0,
    mayBeThen: !beside || WANTS.test(behindTime),
  }
}

/**
 * The clauses that book ahead, and all others. It stays open whether 明晚我们公司聚餐要十份羊肉饭 is for now; that is never put
 * into today's basket unasked.
 */
export function splitAhead(asked: Asked): { ahead: string; now: string; isOpen?: boolean } {
  const { text, phone, world } = asked
  if (!BOOKS.test(text) && !timePhrasesOf(text, phone.now)[0]) return { ahead: '', now: text }
  const signsFor = formulas(menuOf(world).dishes)
  const clauses = clausesWithMarks(withAmountsApart(text)).map((clause) => clauseOf(asked, signsFor, clause))
  type Clause = (typeof clauses)[number]
  /** 明天体检，今天来碗羊肉汤 */
  const isForNow = (one: Clause, beside: Clause) => FOR_NOW.test(one.text) || (one.isToday && beside.isOtherDay)
  const isBooking = (clause: Clause, at: number) =>
    clause.books ||
    (clause.isAhead &&
      (clause.orders || [clauses[at - 1], clauses[at + 1]].some((one) => one?.orders && !isForNow(one, clause))))
  function mayBeBooking(clause: Clause, at: number) {
    const isWish = (one: Clause) => one.hasFood && !isForNow(one, clause) && wishesDish(asked, one.text)
    const wish = clause.isOtherDay && clauses.slice(at, at + 2).find(isWish)
    return wish && (MAY_BE_THEN.test(clause.text + wish.text) || (wish === clause && clause.mayBeThen))
  }

  const sure = clauses.findIndex(isBooking)
  const first = sure < 0 ? clauses.findIndex(mayBeBooking) : sure
  const found = clauses[first]
  if (!found) return { ahead: '', now: text }

  // 预约明天十点剪头发，来份薯条: the fries are for now.
  const isOther = found.books && !found.hasFood && found.object && !SEAT.test(found.object)
  const behind = clauses.slice(first + 1)
  const end = behind.findIndex(
    (clause) => clause.isErrand || (isOther ? !clause.isAhead || clause.hasFood : isForNow(clause, found)),
  )
  const booked = [found, ...(end < 0 ? behind : behind.slice(0, end))]
  // 两份手把肉，预约明天中午, and 明晚六点，帮我预订两份手把肉
  const before = clauses[first - 1]
  const lacks = (part: 'hasFood' | 'hasTime') => !isOther && before?.[part] && !booked.some((clause) => clause[part])
  if (before && !before.isErrand && (lacks('hasFood') || lacks('hasTime'))) booked.unshift(before)
  const textOf = (isIn: boolean) => clauses.flatMap((one) => (booked.includes(one) === isIn ? one.text : [])).join('')
  return { ahead: textOf(true), now: textOf(false), isOpen: sure < 0 }
}
