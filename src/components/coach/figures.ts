import { twoDigits } from '@/lib/clock'

// How the coach's numbers are written and how large they are drawn.

export const signed = (change: number) => `${change > 0 ? '+' : ''}${change}`

/** As 7:05. */
export const shortClock = (hour: number, minute: number) => `${hour}:${twoDigits(minute)}`

/** How much of a track is filled, in whole percent. */
export const fillPercent = (now: number, goal: number) =>
  goal > 0 ? Math.round(Math.min(1, Math.max(0, now / goal)) * 100) : 0

/** In points, but for the margin. */
export interface ChartSize {
  height: number
  /** A bar is `least` high, and up to `range` more. */
  least: number
  range: number
  /** Kilograms of room below the lightest and above the heaviest day, so that a few grams don't look like a cliff. */
  margin: number
}

export function barHeights(weights: number[], { least, range, margin }: ChartSize): number[] {
  const low = Math.min(...weights) - margin
  const high = Math.max(...weights) + margin
  return weights.map((kg) => least + (range * (kg - low)) / (high - low))
}
