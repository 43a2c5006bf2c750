import { createTimers } from '@/lib/timers'

const LONG_PRESS_MS = 450
const TREMOR = 8

interface Effects {
  tap(): void
  longPress(): void
  grab(grabbed: boolean): void
  follow(dx: number, dy: number): void
  drop(dx: number, dy: number): void
}

const far = (dx: number, dy: number) => Math.abs(dx) + Math.abs(dy) > TREMOR

/** Tells a tap, a long press and a drag apart. After a long press the mascot can still be dragged. */
export function createTouch({ tap, longPress, grab, follow, drop }: Effects) {
  const timers = createTimers()
  let undecided = false

  function end() {
    timers.clear()
    grab(false)
  }

  return {
    down() {
      timers.clear()
      undecided = true
      timers.after(LONG_PRESS_MS, () => {
        undecided = false
        longPress()
      })
    },

    move(dx: number, dy: number) {
      if (undecided && far(dx, dy)) {
        undecided = false
        timers.clear()
        grab(true)
      }
      if (!undecided) follow(dx, dy)
    },

    release(dx: number, dy: number) {
      end()
      if (undecided) tap()
      else if (far(dx, dy)) drop(dx, dy)
    },

    interrupt: end,
  }
}
