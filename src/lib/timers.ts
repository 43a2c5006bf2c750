export interface Timers {
  /** Runs a step later, unless the timers are cleared by then. Gives a function that cancels it. */
  after(ms: number, step: () => void): () => void
  clear(): void
}

/** Timers that end together. */
export function createTimers(): Timers {
  const running = new Set<ReturnType<typeof setTimeout>>()
  return {
    after(ms, step) {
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
    clear() {
      for (const timer of running) clearTimeout(timer)
      running.clear()
    },
  }
}
