import { daysBetween, fmtClock } from '@/lib/clock'
import { timePhrasesOf } from './joinTimeWords'
import { momentOf } from './moment'

// Chinese times and dates to the phone's local time, and back.

/**
 * The moment that a text names, which can lie in the past if it is of today, and the `rest` with a blank in its place.
 * Where it names several, 明天八点的高铁，九点提醒我, nobody can tell which is meant.
 */
export function parseWhen(text: string, now = new Date()): { at: Date | null; rest: string } {
  const [time, other] = timePhrasesOf(text, now)
  const at = time && !other ? momentOf(time, now, text) : null
  if (!at || !time) return { at: null, rest: text }
  // The 每 of 每周一 and the 吧 of 三点吧 belong to the time.
  const before = text.slice(0, time.start).replace(/每个?$/, '')
  const behind = text.slice(time.end).replace(/^[的吧啊哈呢哦噢了]+[\s。！!？?]*$/, '')
  return { at, rest: `${before} ${behind}` }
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

/** Said beside the promise of reminders when the last one before the next occurrence is past; else empty. */
export function tooLateThisTime(month: number, day: number, now = new Date()): string {
  const { inDays } = nextOccurrence(month, day, now)
  const daysLeft = inDays - (now.getHours() < PERSON_REMIND_HOUR ? 0 : 1)
  return daysLeft >= Math.min(...PERSON_REMIND_DAYS) ? '' : `${inDays ? '明天' : '今天'}就是了，提醒从下一年开始。`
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
