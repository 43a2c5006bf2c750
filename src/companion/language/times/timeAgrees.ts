import { cnMinutes } from '../numerals'
import { HOUR_START, MINUTE_END, minuteOf } from './hourOfDay'

// Reads the time in the user's words, to compare it with the alarm that was ordered or set. What the words leave
// open stays open, unlike in a wake plan: 七点 agrees with both 07:00 and 19:00.

export interface ClockTime {
  /** The hour; 12 more than was said when `pm` holds. */
  h: number
  mi: number
  /** The words name the afternoon or later. */
  pm: boolean
  /** The words name the morning. */
  am: boolean
  /** The words name the evening or the night, which reach past midnight. */
  night: boolean
}

export const NIGHT_WORDS = /晚上|夜里|今晚|明晚/
export const AFTERNOON_WORDS = /下午|傍晚/
export const AM_WORDS = /早上|早晨|上午|明早|凌晨/

const DIGITAL = /(?<![\d:：])([01]?\d|2[0-3])[:：]([0-5]\d)(?!\d)/
const HOUR = '\\d{1,2}|二十[一二三四]?|十[一二三四五六七八九]|[零一二两三四五六七八九十]'
const MINUTE = `半|一刻|三刻|\\d{1,2}|[零〇一二三四五六七八九十]{1,3}${MINUTE_END}`
const SPOKEN = new RegExp(`${HOUR_START}(${HOUR})\\s*点\\s*(${MINUTE})?`)

const lifted = (time: ClockTime): ClockTime => (time.pm && time.h < 12 ? { ...time, h: time.h + 12 } : time)

/** The first clock time in the text. */
export function timeIn(text: string): ClockTime | null {
  const [, hour = '', minute] = DIGITAL.exec(text) ?? SPOKEN.exec(text) ?? []
  const h = cnMinutes(hour)
  if (Number.isNaN(h) || h > 23) return null
  const night = NIGHT_WORDS.test(text)
  const pm = night || AFTERNOON_WORDS.test(text)
  return lifted({ h, mi: minuteOf(minute, cnMinutes), pm, am: AM_WORDS.test(text), night })
}

/** Whether the spoken time can mean this time of day. 晚上十二点 is midnight; 晚上一点 may be 01:00. */
export function timeAgrees({ h, mi, pm, am, night }: ClockTime, hour: number, minute: number): boolean {
  if (mi !== minute || h % 12 !== hour % 12) return false
  if (night && h === 12) return hour === 0
  if (night && hour >= 1 && hour <= 5) return true
  return hour < 12 ? !pm && h <= 12 : !am
}
