import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import type { KeepAwake } from './contract'

let holds = 0

export const keepAwake: KeepAwake = {
  hold: () => {
    const tag = `hold-${++holds}`
    const active = activateKeepAwakeAsync(tag).catch(() => {})
    return () => void active.then(() => deactivateKeepAwake(tag)).catch(() => {})
  },
}
