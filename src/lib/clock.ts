export const twoDigits = (number: number): string => String(number).padStart(2, '0')

/** 08:30 */
export const fmtClock = (hour: number, minute: number): string => `${twoDigits(hour)}:${twoDigits(minute)}`
