import { daysBetween } from '@/lib/clock'
import { PERIOD_HOURS, type Span, type TimePhrase } from './findTimeWords'
import { hourOfDay } from './hourOfDay'
import { completes, reminderTimes, type TimeOfDay } from './reminderTimes'

// The moment that the times of a reminder name.

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DEFAULT_HOUR = 9
const NIGHT = /晚|夜/

// By the calendar and not by milliseconds: a day on which the clocks change has 23 or 25 hours.
const dayAt = (day: Date, daysLater = 0, hour = 0, minute = 0): Date =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate() + daysLater, hour, minute)

const hourIn = ({ period = '', clock }: TimeOfDay): number =>
  clock ? hourOfDay(clock.hour, period) : (PERIOD_HOURS[period] ?? DEFAULT_HOUR)

function momentOf({ days, period = '', clock }: TimeOfDay, now: Date): Date {
  const hour = hourIn({ period, clock })
  const on = (daysLater: number, hoursMore = 0) => dayAt(now, daysLater, hour + hoursMore, clock?.minute)
  // 明天晚上一点 is in the night that follows tomorrow.
  const pastMidnight = NIGHT.test(period) && hour < 6
  const mayBeAfternoon = clock && !period && hour > 0 && hour < 12
  // 明天三点 is in the afternoon, not at night.
  if (days) return on(pastMidnight ? days + 1 : days, mayBeAfternoon && hour < 6 ? 12 : 0)
  if (on(0) > now) return on(0)

  // 十二点, said in the evening, is midnight.
  if (clock?.hour === 12 && !period && now.getHours() >= 18) return dayAt(now, 1, 0, clock.minute)
  // Today's hour has passed. 3点, said at 14:00, means 15:00. A day that was named stays, even if the hour is over.
  if (mayBeAfternoon && on(0, 12) > now) return on(0, 12)
  return days === undefined || pastMidnight ? on(1) : on(0)
}

/** The moment of a time without a day. In 明天三点开会，两点半提醒我 the `event` lends its own. null: the day is open. */
function momentBeside(event: TimeOfDay, time: TimeOfDay, now: Date): Date | null {
  const { days, period, clock } = event
  if (days === null) return null
  if (days === undefined) {
    const at = momentOf(time, now)
    // 四点放学，三点半提醒我 is for today. And who says 两点提醒我 when it is past two doesn't mean the night.
    const isAfternoon = now.getHours() >= 12 && now.getHours() < 18
    const isOver = clock ? daysBetween(now, at) > 0 : isAfternoon && at.getHours() > 0 && at.getHours() < 6
    return isOver && !time.period ? null : at
  }
  // 明天出差，晚上八点提醒我收拾行李 may mean tonight.
  if (!clock && !period) return days && NIGHT.test(time.period ?? '') ? null : momentOf({ ...time, days }, now)

  // 明早八点出发，晚上十点提醒我 is the evening before. A bare hour is the one that lies nearest to the event.
  const eventAt = momentOf(event, now)
  const hour = hourIn(time)
  const hoursPast = (dayAt(eventAt, 0, hour, time.clock?.minute).getTime() - eventAt.getTime()) / HOUR_MS
  const isSure = !!time.period || hour === 0 || hour > 12
  const hoursBack = isSure ? (hoursPast > 12 ? 24 : 0) : 12 * Math.round(hoursPast / 12)
  return dayAt(eventAt, 0, hour - hoursBack, time.clock?.minute)
}

// ---- What the errand says about a bare hour

const ERRAND_PERIODS: [errand: RegExp, period: string][] = [
  [/起床|[做吃买]早[饭餐点]|晨[跑练]|早操|日出|升旗/, '早上'],
  [/[做吃]晚[饭餐]|晚自习/, '下午'],
]
/** Whoever sets out on another day does so in the morning: 明天五点提醒我去机场. */
const SETS_OUT =
  /出发|动身|启程|登机|去(?:旅[游行]|爬山)|[去往赶][^，,。]{0,6}(?:机场|车站|高铁站)(?![接的])|[赶坐乘搭][^，,。]{0,4}(?:飞机|航班|火车|高铁|动车|大巴|班车|船)/

function periodOfErrand({ days, clock }: TimeOfDay, errand: string): string | undefined {
  if (!clock || clock.hour < 3 || clock.hour > 11 || days === 0) return undefined
  if (days && SETS_OUT.test(errand)) return '早上'
  return ERRAND_PERIODS.find(([words]) => words.test(errand))?.[1]
}

// ---- The moment

export interface Meant {
  at: Date
  /** Where the words for this moment stand in the text. */
  words: Span[]
}

/** A time without a day, beside other matters that have one. null where they leave the day open. */
function momentAmong(events: TimePhrase[], time: TimeOfDay, isForEvent: boolean, now: Date): Date | null {
  const ofClock = events.find(({ clock }) => clock)
  const ofDay = events.find(({ days }) => days !== undefined)
  const beside = momentBeside({ ...(ofClock ?? ofDay), days: ofDay?.days }, time, now)
  if (isForEvent) return beside
  // 明天八点的高铁，九点提醒我交水费 may mean today.
  const alone = momentBeside({}, time, now)
  return beside?.getTime() === alone?.getTime() ? alone : null
}

/** null: no time is named, or it is open which one is meant. */
export function reminderMoment(text: string, phrases: TimePhrase[], now: Date): Meant | null {
  const isAsked = text.includes('提醒')
  // A day that is over is no time for a reminder.
  const named = isAsked ? phrases.filter(({ days }) => !(days && days < 0)) : phrases
  const ahead = named.find(({ minutesAhead }) => minutesAhead !== undefined)
  const times = named.filter(({ minutesAhead }) => minutesAhead === undefined)
  const heard = reminderTimes(text, times, !!ahead)
  if (!heard) return null

  const { main, errand, events, isForEvent } = heard
  const { minutesLater } = main
  const words = [...main.words]
  if (minutesLater === null) return null
  if (minutesLater !== undefined) return { at: new Date(now.getTime() + minutesLater * MINUTE_MS), words }

  const time: TimeOfDay = { days: main.days, period: main.period, clock: main.clock }
  for (const part of heard.parts) {
    if (!completes(time, part)) continue
    if (part.days !== undefined) time.days = part.days
    if (part.clock !== undefined) time.clock = part.clock
    time.period ??= part.period
    words.push(...part.words)
  }
  if (time.days === null || time.clock === null) return null

  const ofDay = events.find(({ days }) => days !== undefined)
  const dayOfEvent = events.some(({ clock, period }) => clock || period) ? undefined : ofDay?.days
  time.period ??= periodOfErrand({ ...time, days: time.days ?? dayOfEvent }, errand)
  const isDayOpen = isAsked && time.days === undefined
  const moment = isDayOpen ? momentAmong(events, time, isForEvent, now) : momentOf(time, now)
  if (!moment) return null
  // Between midnight and dawn 明早 may be the morning that is about to begin.
  if (time.days === 1 && now.getHours() < 4 && moment.getHours() < 12) return null

  const at = new Date(moment.getTime() - (ahead?.minutesAhead ?? 0) * MINUTE_MS)
  if (isDayOpen && ofDay && daysBetween(now, at) === ofDay.days) words.push(...ofDay.words.slice(0, 1))
  // 提前一小时提醒我下午四点的牙医: the hour of the event stays in the note.
  if (ahead) return { at, words: [...ahead.words, ...(main.days === undefined ? [] : main.words.slice(0, 1))] }
  return { at, words }
}
