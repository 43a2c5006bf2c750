/** One measured figure beside its goal. Lower is better. */
export interface Figure {
  what: string
  value: number
  /** The most that it may be. */
  goal: number
  unit: string
}

/** The middle of several measurements: one that a busy machine spoiled doesn't move it. */
export const median = (values: number[]): number => [...values].sort((a, b) => a - b)[values.length >> 1] ?? Number.NaN

/** How many ms a step takes. */
export function timeOf(step: () => unknown, runs = 5): number {
  return median(
    Array.from({ length: runs }, () => {
      const start = performance.now()
      step()
      return performance.now() - start
    }),
  )
}
