import type { KeepAwake } from './contract'

export const keepAwake: KeepAwake = {
  hold: () => {
    const lock = navigator.wakeLock?.request('screen').catch(() => null)
    return () => void lock?.then((held) => held?.release())
  },
}
