import { daysBetween, fmtClock } from '@/lib/clock'
import { CN_NUMERALS, cnToNum, cnToNumber, NUMERAL } from '../numerals'
import { HOUR_START, hourOfDay, MINUTE_END, minuteOf } from './hours'

// Chinese times and dates to the phone's local time, and back.

export interface ParsedWhen {
  /** null when the text names no time. A time of today can lie in the past. */
  at: Date | null
  /** The text with one blank in place of each phrase that was read. */
  rest: string
}

const MINUTE_MS = 60_000

// By the calendar and not by milliseconds: a day on which the clocks change has 23 or 25 hours.
const dayAt = (day: Date, daysLater = 0, hour = 0, minute = 0): Date =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate() + daysLater, hour, minute)

/** A text from which phrases are taken one by one, so that none is read twice. */
function phrasesOf(text: string) {
  let rest = text
  return {
    rest: () => rest,
    /** Takes the first match out, unless `read` can make nothing of it. */
    take<T>(pattern: RegExp, read: (match: RegExpExecArray) => T | null): T | null {
      const match = pattern.exec(rest)
      const value = match && read(match)
      if (match && value !== null) rest = `${rest.slice(0, match.index)} ${rest.slice(match.index + match[0].length)}`
      return value
    },
  }
}
type Phrases = ReturnType<typeof phrasesOf>

const IN_A_NUMBER = `[\\d${CN_NUMERALS}百千万]`
const ARABIC_AMOUNT = '(?<!\\d\\.?)\\d{1,4}(?:\\.\\d{1,2})?'
const CHINESE_AMOUNT = `(?<!${IN_A_NUMBER})[${CN_NUMERALS}百]{1,5}(?:点[${CN_NUMERALS}])?`
const AMOUNT = `(${ARABIC_AMOUNT}|${CHINESE_AMOUNT})`
const MINUTES_LATER = new RegExp(`(?:(${NUMERAL})个?小时零?)?${AMOUNT}\\s*分钟[之以]?后`)
const HOURS_LATER = new RegExp(`${AMOUNT}\\s*个?(半)?小时[之以]?后`)
const HALF_AN_HOUR_LATER = new RegExp(`(?<!${IN_A_NUMBER}个?)半个?小时[之以]?后`)

function amountOf(words = ''): number | null {
  if (/^\d/.test(words)) return Number(words)
  return /[百点]/.test(words) ? cnToNumber(words) : cnToNum(words)
}

function takeMinutesLater({ take }: Phrases): number | null {
  return (
    take(MINUTES_LATER, ([, hours, words]) => {
      const minutes = amountOf(words)
      return minutes === null ? null : (cnToNum(hours) ?? 0) * 60 + minutes
    }) ??
    take(HOURS_LATER, ([, words, half]) => {
      const hours = amountOf(words)
      return hours === null ? null : hours * 60 + (half ? 30 : 0)
    }) ??
    take(HALF_AN_HOUR_LATER, () => 30)
  )
}

interface DayWord {
  words: RegExp
  daysLater: number
  period?: string
}

/** The first row that occurs anywhere counts: 大后天 holds 后天. */
const DAY_WORDS: DayWord[] = [
  { words: /大后天/, daysLater: 3 },
  { words: /后天/, daysLater: 2 },
  { words: /明[天儿日]/, daysLater: 1 },
  { words: /明早/, daysLater: 1, period: '早上' },
  { words: /明晚/, daysLater: 1, period: '晚上' },
  { words: /今早/, daysLater: 0, period: '早上' },
  { words: /今天?晚上|今[晚夜]/, daysLater: 0, period: '晚上' },
  { words: /今[天儿]/, daysLater: 0 },
]

function takeDayWord({ take }: Phrases): DayWord | null {
  for (const row of DAY_WORDS) if (take(row.words, () => row)) return row
  return null
}

const WEEKDAY = /(?:(下{1,2})个?)?(?:周|星期|礼拜)([一二三四五六日天])/
const MONTH_AND_DAY = new RegExp(`(${NUMERAL})月(${NUMERAL})[日号]`)

/** How many days ahead a weekday or a date lies. Weeks run from Monday to Sunday. */
function takeDate({ take }: Phrases, now: Date): number | null {
  return (
    take(WEEKDAY, ([, weeksOn, name]) => {
      const ahead = (cnToNum(name) ?? 7) - (now.getDay() || 7)
      if (weeksOn) return ahead + 7 * weeksOn.length
      return ahead < 0 ? ahead + 7 : ahead
    }) ??
    take(MONTH_AND_DAY, ([, monthWords, dayWords]) => {
      const month = cnToNum(monthWords)
      const day = cnToNum(dayWords)
      if (!month || !day || month > 12) return null
      const daysTo = (year: number) => daysBetween(now, new Date(year, month - 1, day))
      const thisYear = daysTo(now.getFullYear())
      return thisYear < 0 ? daysTo(now.getFullYear() + 1) : thisYear
    })
  )
}

/** The period words, each with the hour that it means when no hour is said. */
const PERIOD_HOURS: Record<string, number> = {
  '凌晨': 6,
  '早上': 8,
  '早晨': 8,
  '一早': 8,
  '上午': 10,
  '中午': 12,
  '下午': 15,
  '傍晚': 18,
  '晚上': 20,
  '夜里': 22,
  '半夜': 22,
  '深夜': 22,
}
const DEFAULT_HOUR = 9
// The 半 of 十点半夜跑 belongs to the clock.
const PERIOD = new RegExp(`(?!(?<=点)半)(?:${Object.keys(PERIOD_HOURS).join('|')})`)
const NIGHT = /晚上|夜/

const DIGITAL_CLOCK = /(?<!\d)(\d{1,2})[:：](\d{2})(?!\d)/
const SPOKEN_CLOCK = new RegExp(
  `${HOUR_START}(${NUMERAL})\\s*点\\s*(?:(半|一刻|三刻)|(${NUMERAL})${MINUTE_END}\\s*分?)?钟?`,
)

function takeClock({ take }: Phrases) {
  const read = ([, hourWords, minuteWords, minuteNumber]: RegExpExecArray) => {
    const hour = cnToNum(hourWords)
    return hour === null ? null : { hour, minute: minuteOf(minuteWords ?? minuteNumber) }
  }
  return take(DIGITAL_CLOCK, read) ?? take(SPOKEN_CLOCK, read)
}

function takeMoment(phrases: Phrases, now: Date): Date | null {
  const minutesLater = takeMinutesLater(phrases)
  if (minutesLater !== null) return new Date(now.getTime() + minutesLater * MINUTE_MS)

  const dayWord = takeDayWord(phrases)
  const daysLater = dayWord ? dayWord.daysLater : takeDate(phrases, now)
  const period = dayWord?.period ?? phrases.take(PERIOD, ([word]) => word) ?? ''
  const clock = takeClock(phrases)
  if (daysLater === null && !period && !clock) return null

  const hour = clock ? hourOfDay(clock.hour, period) : (PERIOD_HOURS[period] ?? DEFAULT_HOUR)
  const on = (days: number, hoursMore = 0) => dayAt(now, days, hour + hoursMore, clock?.minute)
  // 明天晚上一点 is in the night that follows tomorrow.
  const pastMidnight = NIGHT.test(period) && hour < 6
  if (daysLater) return on(pastMidnight ? daysLater + 1 : daysLater)
  if (on(0) > now) return on(0)

  // Today's hour has passed. 3点, said at 14:00, is the afternoon's; a day that was named is never left.
  const mayBeAfternoon = clock && !period && hour > 0 && hour < 12 && (dayWord || daysLater === null)
  if (mayBeAfternoon && on(0, 12) > now) return on(0, 12)
  return daysLater === null || pastMidnight ? on(1) : on(0)
}

export function parseWhen(text: string, now = new Date()): ParsedWhen {
  const phrases = phrasesOf(text)
  const at = takeMoment(phrases, now)
  return { at, rest: phrases.rest() }
}

/** 明天 08:30, or 12月5日 08:30 beyond the day after tomorrow. A text must be an ISO time. */
export function fmtWhen(at: Date | string | number | null | undefined, now = new Date()): string {
  const time = new Date(at ?? Number.NaN)
  if (Number.isNaN(time.getTime())) return ''
  const day = ['今天', '明天', '后天'][daysBetween(now, time)] ?? `${time.getMonth() + 1}月${time.getDate()}日`
  return `${day} ${fmtClock(time.getHours(), time.getMinutes())}`
}

/** A person's yearly date is announced so many days before it, at this hour. */
export const PERSON_REMIND_DAYS = [3, 1] as const
export const PERSON_REMIND_HOUR = 10

/** The next time that a yearly date comes round, today included. A day that the month lacks becomes the 28th. */
export function nextOccurrence(month: number, day: number, now = new Date()): { date: Date; inDays: number } {
  function inYear(year: number) {
    const date = new Date(year, month - 1, day)
    return date.getDate() === day ? date : new Date(year, month - 1, 28)
  }
  const thisYear = inYear(now.getFullYear())
  const date = daysBetween(now, thisYear) < 0 ? inYear(now.getFullYear() + 1) : thisYear
  return { date, inDays: daysBetween(now, date) }
}

/** A yearly reminder must exist in every year, so its date is worked out in one without a 29 February. */
const COMMON_YEAR = 2025

export function yearlyBefore(month: number, day: number, days: number): { month: number; day: number } {
  const date = new Date(COMMON_YEAR, month - 1, (month === 2 ? Math.min(day, 28) : day) - days)
  return { month: date.getMonth() + 1, day: date.getDate() }
}

export function personReminderText({ name, kind }: { name: string; kind: string }, daysBefore: number): string {
  if (kind === '生日') {
    return daysBefore === 1
      ? `主人，明天是${name}的生日！礼物备好了吗？豆卷一直替你记着呢。`
      : `主人，还有${daysBefore}天就是${name}的生日了，想想怎么给个惊喜？`
  }
  return daysBefore === 1
    ? `主人，明天是${name}的${kind}，别忘了哦，豆卷替你记着呢。`
    : `主人，还有${daysBefore}天是${name}的${kind}，提前准备起来。`
}
