import { clausesWithMarks } from '@/companion/language/clauses'
import { partsOf } from '@/companion/language/errands/errands'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { momentOf } from '@/companion/language/times/moment'
import { COUNT, PORTIONS } from './formula'
import { dishesIn } from './reading'
import type { Asked } from './reply'

// Tells a meal that is booked ahead from what is wished for now. 预约明晚七点两份羊排 puts nothing into today's basket.

const BOOKS = /(?:预[约订定]|提前[约订定])(?![了过好的])/
/** 订明早的早餐 books as well. 订两份羊排 is for now. */
const BOOKS_FOR_THEN = /^(?:我?[想要])?(?:[帮给替]我)?[约订]/
export const BREAKFAST = /早[点餐饭]/
const MEAL = /[早午中晚][点餐饭]|下午茶|夜宵/
/** No table can be booked here, but what is to be eaten there can. */
export const SEAT = /座|位|桌|包[间厢房]|[\d一二两三四五六七八九十]个?人/
/** Past, asked, or to be bought somewhere. */
const NOT_AHEAD = /[了吗么?？]|过(?![来去])|提醒|闹钟|叫我|上[次周回]|多少|几|怎么|要买/
const FOR_NOW = /现在|这会儿|[先再]来/

/** The 两 of 七点两份 is no minute. */
const AMOUNT_BEHIND_TIME = new RegExp(`(?<=[点分刻半])(?=${COUNT}(?:${PORTIONS}|[位人]))`, 'g')
export const withAmountsApart = (text: string) => text.replace(AMOUNT_BEHIND_TIME, '的')
/** The 23号 of 花园街23号 is no day. */
const HOUSE = /(?<=[路街巷道区园院苑村])\d+号/g
export const withHousesCovered = (text: string) => text.replace(HOUSE, (words) => '□'.repeat(words.length))
const objectIn = withoutSmallWords('预[约订定]|[约订留取拿]|外[卖送]|打包|过?[来去到]|我们?|现在|[自过][己来]')

function clauseOf({ world, phone: { now } }: Pick<Asked, 'world' | 'phone'>, text: string) {
  const [time] = timePhrasesOf(withHousesCovered(text), now)
  const at = time && momentOf(time, now)
  const rest = time ? `${text.slice(0, time.start)} ${text.slice(time.end)}` : text
  const isErrand = partsOf(text, now).some(({ errand }) => errand)
  const names = dishesIn(world, rest)
  const hasFood = names.length > 0 || MEAL.test(rest)
  return {
    text,
    isErrand,
    books: !isErrand && (BOOKS.test(text) || (hasFood && !!time && BOOKS_FOR_THEN.test(text))),
    hasTime: !!time,
    isLater: !isErrand && !!at && at > now && !NOT_AHEAD.test(text),
    hasFood,
    orders: names.some(({ amount }) => amount) || (hasFood && /[约订送取留]/.test(rest)),
    /** What else it is about: a seat, a haircut. */
    object: names.length ? '' : objectIn(rest),
  }
}

/** The clauses that book ahead, and all others. */
export function splitAhead(asked: Pick<Asked, 'world' | 'phone' | 'text'>): { ahead: string; now: string } {
  const { text, phone } = asked
  if (!BOOKS.test(text) && !timePhrasesOf(text, phone.now)[0]) return { ahead: '', now: text }
  const clauses = clausesWithMarks(withAmountsApart(text)).map((text) => clauseOf(asked, text))
  const isTime = (clause?: (typeof clauses)[number]) => clause?.isLater && !clause.object && !clause.hasFood
  const first = clauses.findIndex(
    (clause, at) =>
      clause.books ||
      (clause.isLater && clause.orders && !clauses[at + 1]?.text.includes('提醒')) ||
      (isTime(clause) && [clauses[at - 1], clauses[at + 1]].some((beside) => beside?.orders)),
  )
  const found = clauses[first]
  if (!found) return { ahead: '', now: text }

  // 预约明天十点剪头发，来份薯条: the fries are for now.
  const isOther = !found.hasFood && found.object && !SEAT.test(found.object)
  const behind = clauses.slice(first + 1)
  const end = behind.findIndex((clause) => clause.isErrand || (isOther ? !isTime(clause) : FOR_NOW.test(clause.text)))
  const booked = [found, ...(end < 0 ? behind : behind.slice(0, end))]
  // 两份手把肉，预约明天中午, and 明晚六点，帮我预订两份手把肉
  const before = clauses[first - 1]
  const lacks = (part: 'hasFood' | 'hasTime') => !isOther && before?.[part] && !booked.some((clause) => clause[part])
  if (before && !before.isErrand && (lacks('hasFood') || lacks('hasTime'))) booked.unshift(before)
  const textOf = (some: typeof clauses) => some.map(({ text }) => text).join('')
  return { ahead: textOf(booked), now: textOf(clauses.filter((clause) => !booked.includes(clause))) }
}
