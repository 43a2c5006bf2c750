import type { Clock, TimePhrase } from './findTimeWords'
import { hourOfDay, isLate, isMorning } from './hourOfDay'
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

/** `period` is the part of the day that was said with it. */
export function clockTime({ hour, minute }: Clock, period = ''): ClockTime {
  const pm = (hour >= 12 || hour < 6) && isLate(period)
  const midnight = pm && hour === 0
  return { h: midnight ? 12 : hour, mi: minute, pm, am: hour < 12 && isMorning(period), midnight }
}

export const asSaid = ({ clock, period = '' }: TimePhrase): ClockTime | null =>
  clock && clock.hour < 24 ? clockTime({ ...clock, hour: hourOfDay(clock.hour, period) }, period) : null

/** The first clock time in the text. */
export function timeIn(text: string): ClockTime | null {
  const time = timePhrasesOf(text, new Date()).find(({ clock }) => clock)
  return time ? asSaid(time) : null
}

/** Whether the spoken time can mean this time of day. */
export function timeAgrees({ h, mi, pm, am, midnight }: ClockTime, hour: number, minute: number): boolean {
  if (mi !== minute) return false
  return pm || am || h > 12 ? hour === (midnight ? 0 : h) : hour % 12 === h % 12
}
