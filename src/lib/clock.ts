export const twoDigits = (number: number): string => String(number).padStart(2, '0')

/** 08:30 */
export const fmtClock = (hour: number, minute: number): string => `${twoDigits(hour)}:${twoDigits(minute)}`

/** The phone's own day, without zeros: 2026-1-5. */
export function dayOf(time: number): string {
  const date = new Date(time)
  return [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')
}
