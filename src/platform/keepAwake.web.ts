import { appStates } from './appStates'
import type { KeepAwake } from './contract'

export const keepAwake: KeepAwake = {
  hold: () => {
    let lock: Promise<WakeLockSentinel | null> | undefined
    const ask = () => {
      lock = navigator.wakeLock?.request('screen').catch(() => null)
    }
    ask()
    // A browser ends the lock of a page that is left, and gives none until it is seen again.
    const stopWatching = appStates.onChange(ask)
    return () => {
      stopWatching()
      void lock?.then((held) => held?.release())
    }
  },
}
