import { vocabulary } from '../accounted'
import { clauseBefore, clauseFrom } from '../clauses'
import { RELATIVE } from '../relatives'
import type { Span, TimePhrase } from './findTimeWords'

// Which of the times in a text is the reminder's. People tell why they ask, and when other things happen:
// 明天八点的高铁，今晚九点提醒我准备明天的材料. The time that touches the request counts.

/** 提醒我, with whoever else it is about: 提醒我和小王三点开会, 提醒我女儿九点睡觉. */
const REQUEST = new RegExp(
  `提醒(?:[我俺]们?|一下|一声)*(?:(?:[和跟与][^，,。\\s]{1,4}?|(?:${RELATIVE}){1,2})(?=[今明后下早晚\\d零一二两三四五六七八九十]))?`,
)
/** Takes out what may stand between a time and its request: 三点的时候你再提醒我, 提醒我说三点开会. */
const restOf = vocabulary('时候|[之以]后|准时?|左右|[叫喊]我(?:一[声下])?|[来说等]')

/** 三点前交报告 is when the errand must be done, not when to remind. */
const DEADLINE = /^[之以]?前(?![天面后台])/
/** 提醒我把会议改到三点 */
const IS_RESULT = /[到是成为说问]$/
const IS_RANGE = /[到至~—-]/

/** How far a time may stand from its request. The limit keeps a long text quick. */
const REACH = 40

export type TimeOfDay = Partial<Pick<TimePhrase, 'days' | 'period' | 'clock'>>

/** The times of a text, sorted by what they say of the moment. */
export interface ReminderTimes {
  /** What is to be done. */
  errand: string
  main: TimePhrase
  /** They may name what `main` leaves out: the 三点 of 明天提醒我三点开会. */
  parts: TimePhrase[]
  /** The times of other matters, the nearest first. A bare hour beside them may be on their day. */
  events: TimePhrase[]
  /** Only an event is named, so the reminder is for that: 明天三点开会，两点半提醒我. */
  isForEvent: boolean
}

/** 明天提醒我三点开会 names one moment, and so does 提醒我三点去取快递，明天吧. */
export const completes = (time: TimeOfDay, other: TimePhrase): boolean =>
  other.minutesLater === undefined &&
  (other.days === undefined || time.days === undefined) &&
  !(other.period && time.period) &&
  (time.clock === undefined || (other.clock === undefined && other.days !== undefined))

const isDeadline = (text: string, { end }: Span) => DEADLINE.test(text.slice(end, end + 3))

/** The time before the request tells of something else: 会改到四点了提醒我, 昨天加班到十一点提醒我. */
function isTold(text: string, { start, end }: Span): boolean {
  const before = clauseBefore(text, start)
  if (/[了到]/.test(text.charAt(end)) || /改[成为]$|昨|前天|上[次回]/.test(before)) return true
  return /(?<!等)到$/.test(before) && restOf(before) !== ''
}

/** null: no time is the reminder's, or two could be. `isAhead`: it is to come some minutes before the time. */
export function reminderTimes(text: string, times: TimePhrase[], isAhead: boolean): ReminderTimes | null {
  const request = REQUEST.exec(text)
  const [first, ...more] = times
  // Where nobody asks to be reminded, the first time counts, and any other may add to it.
  if (!request) return first ? { errand: text, main: first, parts: more, events: [], isForEvent: true } : null

  const start = request.index
  const end = start + request[0].length
  const errand = clauseFrom(text, end)
  const asksNothing = !restOf(errand)
  const touch = (from: number, to: number) => to - from < REACH && !restOf(text.slice(from, to))
  const before = times.filter((time) => time.end <= start)
  const behind = times.filter((time) => time.start >= end)
  // 九点提醒我吃药，十点提醒我泡脚
  const next = text.indexOf('提醒', end)
  if (next > 0 && behind.some((time) => time.start > next || touch(time.end, next))) return null

  const told = behind.find((time) => touch(end, time.start) && !isDeadline(text, time))
  const last = before.at(-1)
  const isNear = !!last && clauseBefore(text, start).length >= start - last.end
  // Over a comma only a time that is alone in its clause reaches the request: 明天十点，提醒我开会.
  const reaches = !!last && touch(last.end, start) && (isNear || !restOf(clauseBefore(text, last.start)))
  // 刚吃完饭提醒我明天十点开会; but 等我到家提醒我八点吃药 names two moments.
  const isPast =
    !!last &&
    (isTold(text, last) ||
      (last.minutesLater === null && !clauseBefore(text, last.end).includes('等') && !!told?.clock))
  const called = reaches && !isPast ? last : undefined
  // 两点去拿报告，到时候提醒我，上午人太多: the later time may tell of anything.
  const isBeside = !!told && asksNothing && told.start >= end + errand.length && restOf(clauseFrom(text, told.end))
  if (last && !called && isBeside && (last.clock || !told.clock)) return null
  // 四点到五点提醒我喝水 and 晚上提醒我明天八点开会 may mean either.
  if (called && IS_RANGE.test(text.slice(called.start, called.end))) return null
  if (called?.period && !called.clock && called.days === undefined && told?.days && told.clock) return null

  // 提醒我交电费今天六点
  const closing = behind.filter(
    (time) => time !== told && !restOf(clauseFrom(text, time.end)) && !IS_RESULT.test(text.slice(end, time.start)),
  )
  // 明天开学提醒我带作业
  const isDay = isNear && last.days !== undefined && !last.period && last.clock === undefined
  const ofEvent = asksNothing || isAhead || isDay ? last : undefined
  const main = called ?? told ?? ofEvent ?? (isAhead ? behind : closing)[0]
  if (!main || isDeadline(text, main)) return null

  const others = closing.filter((time) => time !== main)
  // 八点提醒我吃药，九点吧
  if (others.some((time) => !completes(main, time))) return null
  const beside = told === main ? undefined : told
  // The day in 晚上八点提醒我明天带伞 is the errand's.
  const adds = beside && main.clock === undefined && completes(main, beside)
  const events = before.filter((time) => time !== main).reverse()
  return {
    errand: asksNothing ? text : errand,
    main,
    parts: adds ? [beside, ...others] : others,
    events: beside?.clock && !adds ? [beside, ...events] : events,
    isForEvent: asksNothing,
  }
}
