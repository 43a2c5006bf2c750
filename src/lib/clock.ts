export const twoDigits = (number: number): string => String(number).padStart(2, '0')

/** 08:30 */
export const fmtClock = (hour: number, minute: number): string => `${twoDigits(hour)}:${twoDigits(minute)}`

/** The phone's own day, without zeros: 2026-1-5. */
export function dayOf(time: number): string {
  const date = new Date(time)
  return [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')
}

const midnight = (day: Date) => new Date(day).setHours(0, 0, 0, 0)

/** By the phone's calendar. Rounded, because a day on which the clocks change has 23 or 25 hours. */
export const daysBetween = (from: Date, to: Date): number => Math.round((midnight(to) - midnight(from)) / 86_400_000)
