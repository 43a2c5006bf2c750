import { twoDigits } from '@/lib/clock'

// The coach counts in the phone's own calendar days, stores kilograms and speaks jin.

export const HOUR_MS = 3_600_000

/** The local date, as 2026-01-05. */
export function dayKey(ms: number): string {
  const date = new Date(ms)
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

/** Local midnight, some days from now. By the calendar: a day on which the clocks change has no 24 hours. */
export function dayStart(now: number, daysAhead = 0): number {
  const date = new Date(now)
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysAhead).getTime()
}

export function onDay<T extends { t: number }>(entries: readonly T[], now: number): T[] {
  const day = dayKey(now)
  return entries.filter((entry) => dayKey(entry.t) === day)
}

export const isMonday = (now: number) => new Date(now).getDay() === 1

/** To one decimal; never the negative zero. */
export const round1 = (value: number) => Math.round(value * 10) / 10 + 0

export const toJin = (kg: number) => round1(kg * 2)

/** One of several wordings; the same seed always gives the same one. */
export const variant = (lines: readonly string[], seed: number) => lines[Math.abs(seed | 0) % lines.length] ?? ''
