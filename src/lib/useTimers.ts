import { useEffect, useMemo } from 'react'

export interface Timers {
  /** Runs a step later, unless the view is gone by then. Gives a function that cancels it. */
  after(ms: number, step: () => void): () => void
  clear(): void
}

/** Timers that end with the view that started them. */
export function useTimers(): Timers {
  const timers = useMemo(() => {
    const running = new Set<ReturnType<typeof setTimeout>>()
    return {
      after: (ms: number, step: () => void) => {
        const timer = setTimeout(() => {
          running.delete(timer)
          step()
        }, ms)
        running.add(timer)
        return () => {
          clearTimeout(timer)
          running.delete(timer)
        }
      },
      clear: () => {
        for (const timer of running) clearTimeout(timer)
        running.clear()
      },
    }
  }, [])
  useEffect(() => timers.clear, [timers])
  return timers
}
