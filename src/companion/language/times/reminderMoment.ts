import { daysBetween } from '@/lib/clock'
import { vocabulary } from '../accounted'
import { clauseBefore, clauseFrom } from '../clauses'
import { PERIOD_HOURS, type Span, type TimePhrase } from './findTimeWords'
import { hourOfDay } from './hourOfDay'

// Which of the times in a text is the reminder's. People tell why they ask, and when other things happen:
// 明天八点的高铁，今晚九点提醒我准备明天的材料. The time that touches the request counts.

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DEFAULT_HOUR = 9
const NIGHT = /晚|夜/

type TimeOfDay = Partial<Pick<TimePhrase, 'days' | 'period' | 'clock'>>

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

// ---- Whose time it is

/** 提醒我, with whoever else it is about: 提醒我和小王三点开会, 提醒我女儿九点睡觉. */
const REQUEST =
  /提醒(?:[我俺]们?|一下|一声)*(?:(?:[和跟与][^，,。\s]{1,4}?|女儿|儿子|孩子|老[公婆]|[妈爸爷奶哥姐弟妹]{1,2})(?=[今明后下早晚\d零一二两三四五六七八九十]))?/
/** Takes out what may stand between a time and its request: 三点的时候你再提醒我, 提醒我说三点开会. */
const restOf = vocabulary('时候|[之以]后|准时?|左右|[叫喊]我(?:一[声下])?|[来说等]')
/** 三点前交报告 is when the errand must be done, not when to remind. */
const DEADLINE = /^[之以]?前(?![天面后台])/
/** 提醒我把会议改到三点 */
const IS_RESULT = /[到是成为说问]$/

/** How far a time may stand from its request. The limit keeps a long text quick. */
const REACH = 40

/** The times of a text, sorted by what they say of the moment. */
interface Heard {
  /** What is to be done. */
  errand: string
  main?: TimePhrase | undefined
  /** They may name what `main` leaves out: the 三点 of 明天提醒我三点开会. */
  parts: TimePhrase[]
  /** The times of other matters, the nearest first. A bare hour beside them may be on their day. */
  events: TimePhrase[]
  /** Only an event is named, so the reminder is for that: 明天三点开会，两点半提醒我. */
  isForEvent: boolean
}

/** null: two times could be the reminder's. */
function hear(text: string, times: TimePhrase[], isAhead: boolean): Heard | null {
  const request = REQUEST.exec(text)
  // Where nobody asks to be reminded, the first time counts, and any other may add to it.
  if (!request) return { errand: text, main: times[0], parts: times.slice(1), events: [], isForEvent: true }

  const start = request.index
  const end = start + request[0].length
  const touch = (from: number, to: number) => to - from < REACH && !restOf(text.slice(from, to))
  const isDeadline = (time: TimePhrase) => DEADLINE.test(text.slice(time.end, time.end + 3))
  const before = times.filter((time) => time.end <= start)
  const behind = times.filter((time) => time.start >= end)
  // 九点提醒我吃药，十点提醒我泡脚
  const next = text.indexOf('提醒', end)
  if (next > 0 && behind.some((time) => time.start > next || touch(time.end, next))) return null

  // Over a comma only a time that is alone in its clause reaches the request: 明天十点，提醒我开会.
  const last = before.at(-1)
  const isNear = !!last && clauseBefore(text, start).length >= start - last.end
  const told = behind.find((time) => touch(end, time.start) && !isDeadline(time))
  // 刚吃完饭提醒我明天十点开会 and 会改到四点了提醒我 tell what has happened.
  const hasHappened =
    !!last &&
    ((last.minutesLater === null && !!told?.clock) ||
      /^[了到]/.test(text.slice(last.end)) ||
      /改[成为]$|昨|前天|上[次回]/.test(clauseBefore(text, last.start)) ||
      !!restOf(/(?<!等)到$/.test(clauseBefore(text, last.start)) ? clauseBefore(text, last.start) : ''))
  const isCalled = last && !hasHappened && touch(last.end, start) && (isNear || !restOf(clauseBefore(text, last.start)))
  // 提醒我交电费今天六点
  const closing = behind.filter(
    (time) => time !== told && !restOf(clauseFrom(text, time.end)) && !IS_RESULT.test(text.slice(end, time.start)),
  )

  const errand = clauseFrom(text, end)
  const asksNothing = !restOf(errand)
  // 明天开学提醒我带作业
  const isDay = isNear && last.days !== undefined && !last.period && last.clock === undefined
  // 四点到五点提醒我喝水 and 晚上提醒我明天八点开会 may mean either.
  if (isCalled && /[到至~—-]/.test(text.slice(last.start, last.end))) return null
  if (isCalled && last.days === undefined && last.period && !last.clock && told?.days && told.clock) return null
  const main =
    (isCalled ? last : told) ?? (asksNothing || isAhead || isDay ? last : undefined) ?? (isAhead ? behind : closing)[0]
  if (!main || isDeadline(main)) return null
  const others = closing.filter((time) => time !== main)
  // 八点提醒我吃药，九点吧
  if (others.some((time) => !completes(main, time))) return null
  // The day in 晚上八点提醒我明天带伞 is the errand's.
  const adds = told && told !== main && main.clock === undefined && completes(main, told)
  const events = before.filter((time) => time !== main).reverse()
  return {
    errand: asksNothing ? text : errand,
    main,
    parts: adds ? [told, ...others] : others,
    events: told?.clock && told !== main && !adds ? [told, ...events] : events,
    isForEvent: asksNothing,
  }
}

// ---- The moment

export interface Meant {
  at: Date
  /** Where the words for this moment stand in the text. */
  words: Span[]
}

/** 明天提醒我三点开会 names one moment, and so does 提醒我三点去取快递，明天吧. */
const completes = (time: TimeOfDay, other: TimePhrase): boolean =>
  other.minutesLater === undefined &&
  (other.days === undefined || time.days === undefined) &&
  !(other.period && time.period) &&
  (time.clock === undefined || (other.clock === undefined && other.days !== undefined))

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
  const heard = hear(
    text,
    named.filter((time) => time.minutesAhead === undefined),
    !!ahead,
  )
  const main = heard?.main
  if (!main || main.minutesLater === null) return null

  const { errand, events, isForEvent } = heard
  const words = [...main.words]
  if (main.minutesLater !== undefined) return { at: new Date(now.getTime() + main.minutesLater * MINUTE_MS), words }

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
