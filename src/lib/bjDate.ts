// The restaurant's calendar is that of UTC+8, wherever the phone is.

const AHEAD_MS = 8 * 3_600_000

type Time = string | number | Date | null | undefined

/** The first `length` characters of the time in UTC+8, written YYYY-MM-DDTHH:MM…; of the text itself when it is no time. */
function beijing(time: Time, length: number): string {
  const at = new Date(time ?? Number.NaN).getTime()
  const text = Number.isNaN(at) ? String(time ?? '') : new Date(at + AHEAD_MS).toISOString()
  return text.slice(0, length)
}

/** YYYY-MM-DD */
export const bjDate = (time: Time): string => beijing(time, 10)

/** MM-DD */
export const bjMonthDay = (time: Time): string => bjDate(time).slice(5)

/** YYYY-MM-DD HH:MM */
export const bjDateTime = (time: Time): string => beijing(time, 16).replace('T', ' ')

export const bjToday = (): string => bjDate(Date.now())
