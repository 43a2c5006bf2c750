import type { TimePhrase } from './findTimeWords'
import { hourOfDay, isNight, usualHour } from './hourOfDay'

// The moment that a phrase for a time names.

const MINUTE_MS = 60_000

/** By the calendar and not by milliseconds: a day on which the clocks change has 23 or 25 hours. */
export const dayAt = (day: Date, daysLater = 0, hour = 0, minute = 0): Date =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate() + daysLater, hour, minute)

/** Whoever sets out on another day does so in the morning: 明天五点提醒我去机场. */
const SETS_OUT =
  /出发|动身|启程|登机|去(?:旅[游行]|爬山)|[去往赶][^，,。]{0,6}(?:机场|车站|高铁站)(?![接的])|[赶坐乘搭的][^，,。]{0,4}(?:飞机|航班|火车|高铁|动车|大巴|班车|船)/
export const setsOut = (words: string): boolean => SETS_OUT.test(words)

/** `from`: an earlier hour may as well be of the other half of the day. */
const ERRAND_PERIODS: [errand: RegExp, period: string, from: number][] = [
  [/起床|[做吃买]早[饭餐点]|晨[跑练]|早[操班]|日出|升旗/, '早上', 5],
  [/上[班学]/, '早上', 7],
  [/[做吃]晚[饭餐]|晚自习|接(?:孩子|娃|.{1,3}放学)|下[班课]/, '下午', 5],
  [/睡觉/, '晚上', 8],
]

/** What the errand says about a bare hour. */
function periodOfErrand({ days, clock }: TimePhrase, errand: string): string {
  if (!clock || clock.hour > 11 || days === 0) return ''
  // 周六五点叫我起来
  if (days && (errand === '起来' ? clock.hour >= 4 : clock.hour >= 3 && setsOut(errand))) return '早上'
  return ERRAND_PERIODS.find(([words, , from]) => clock.hour >= from && words.test(errand))?.[1] ?? ''
}

/** 明天四点叫我喂羊, but not 明天四点叫我接孩子: whoever is called may have to get up for it. */
export const mayBeEither = (time: TimePhrase, errand: string): boolean =>
  !!time.days &&
  !time.period &&
  [3, 4, 5].includes(time.clock?.hour ?? 0) &&
  !periodOfErrand(time, errand) &&
  !ERRAND_PERIODS.some(([words]) => words.test(errand))

/** Between midnight and dawn 明天 may be the day that is about to begin. */
export const mayBeToday = ({ isTomorrow }: TimePhrase, now: Date): boolean => !!isTomorrow && now.getHours() < 4

/** null: the day or the hour is open. A time of today can lie in the past. */
export function momentOf({ ahead, ...time }: TimePhrase, now: Date, errand = ''): Date | null {
  if (ahead) {
    const told = momentOf(time, now, errand)
    return told && new Date(told.getTime() - ahead * MINUTE_MS)
  }
  const { days, clock, minutesLater } = time
  if (days === null || clock === null || minutesLater === null) return null
  if (minutesLater !== undefined) return new Date(now.getTime() + minutesLater * MINUTE_MS)

  const { period = periodOfErrand(time, errand) } = time
  const hour = clock ? hourOfDay(clock.hour, period) : usualHour(period)
  const on = (daysLater: number, hoursMore = 0) => dayAt(now, daysLater, hour + hoursMore, clock?.minute)
  // 明天晚上一点 is in the night that follows tomorrow.
  const pastMidnight = isNight(period) && hour < 6
  const mayBeAfternoon = clock && !period && hour > 0 && hour < 12
  // 明天三点 is in the afternoon, not at night.
  const hoursMore = mayBeAfternoon && hour < 6 ? 12 : 0
  if (days) return on(pastMidnight ? days + 1 : days, hoursMore)
  if (on(0) > now) return on(0)

  // 十二点, said in the evening, is midnight.
  if (clock?.hour === 12 && !period && now.getHours() >= 18) return dayAt(now, 1, 0, clock.minute)
  // Today's hour has passed. 3点, said at 14:00, means 15:00. A day that was named stays, even if the hour is over.
  if (mayBeAfternoon && on(0, 12) > now) return on(0, 12)
  return days === undefined || pastMidnight ? on(1) : on(0)
}
