import type { Clock } from './findTimeWords'
import { hourOfDay } from './hourOfDay'
import { timePhrasesOf } from './joinTimeWords'

// Compares the time in the user's words with the alarm that was ordered or set. What the words leave open stays open,
// unlike in a wake plan: 七点 agrees with both 07:00 and 19:00.

export interface ClockTime {
  /** The hour, already moved to the afternoon when the words say so. */
  h: number
  mi: number
  /** The words name the afternoon or later. */
  pm: boolean
  /** The words name the morning. */
  am: boolean
  /** 晚上十二点: `h` is 12 as it was said, and means 0. */
  midnight: boolean
}

const LATE = /下午|晚(?![点饭餐])|夜/
const MORNING = /早(?![点饭餐])|晨|上午/

/** What the `words` around a clock time tell of its half of the day. */
export function clockTime({ hour, minute }: Clock, words: string): ClockTime {
  const pm = (hour >= 12 || hour < 6) && LATE.test(words)
  const midnight = pm && hour === 0
  return { h: midnight ? 12 : hour, mi: minute, pm, am: hour < 12 && MORNING.test(words), midnight }
}

/** The first clock time in the text. */
export function timeIn(text: string): ClockTime | null {
  const { clock, period = '' } = timePhrasesOf(text, new Date()).find(({ clock }) => clock) ?? {}
  return clock && clock.hour < 24 ? clockTime({ ...clock, hour: hourOfDay(clock.hour, period) }, period) : null
}

/** Whether the spoken time can mean this time of day. */
export function timeAgrees({ h, mi, pm, am, midnight }: ClockTime, hour: number, minute: number): boolean {
  if (mi !== minute) return false
  return pm || am || h > 12 ? hour === (midnight ? 0 : h) : hour % 12 === h % 12
}
