import { SLEEP_TIMERS } from '@/constants/reading'
import { createTimers } from '@/lib/timers'
import type { SleepTimer } from '@/services/navigation'

export function createSleepTimer(onFire: () => void) {
  const timers = createTimers()
  let sleep: SleepTimer | undefined

  function set(wanted?: SleepTimer) {
    timers.clear()
    sleep = wanted
    if (wanted) timers.after(wanted.endsAt - Date.now(), fire)
  }

  function fire() {
    set()
    onFire()
  }

  return {
    get: () => sleep,
    set,

    /** Off, then each length, then off again. */
    cycle() {
      const minutes = SLEEP_TIMERS.find((length) => length > (sleep?.minutes ?? 0))
      set(minutes ? { minutes, endsAt: Date.now() + minutes * 60_000 } : undefined)
    },

    /** Timers stand still on a locked phone while the sound goes on, so whoever is awake looks at the clock. */
    check() {
      if (sleep && Date.now() >= sleep.endsAt) fire()
    },
  }
}
