const START_AFTER_MS = 1200
const STEP_MS = 40
const STEP = 0.6

/**
 * Scrolls a list by itself, slowly and once: from when it has been measured until it reaches its end or
 * someone touches it. Stopped is stopped for good.
 */
export function createAutoScroll({ scrollTo, onStop }: { scrollTo(y: number): void; onStop(): void }) {
  let position = 0
  let content = 0
  let visible = 0
  let stopped = false
  let start: ReturnType<typeof setTimeout> | undefined
  let steps: ReturnType<typeof setInterval> | undefined

  const halt = () => {
    clearTimeout(start)
    clearInterval(steps)
    start = steps = undefined
  }
  const stop = () => {
    if (stopped) return
    stopped = true
    halt()
    onStop()
  }
  const step = () => {
    const end = Math.max(0, content - visible)
    if (!end) return
    position = Math.min(end, position + STEP)
    scrollTo(position)
    if (position === end) stop()
  }
  const arm = () => {
    if (stopped || start || steps || !visible || content <= visible) return
    start = setTimeout(() => {
      start = undefined
      steps = setInterval(step, STEP_MS)
    }, START_AFTER_MS)
  }

  return {
    measure(heights: { content?: number; visible?: number }) {
      content = heights.content ?? content
      visible = heights.visible ?? visible
      arm()
    },
    stop,
    /** Rests while the list can't be seen; `arm` lets it go on from there. */
    halt,
    arm,
  }
}
