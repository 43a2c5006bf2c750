import type { Back } from './contract'

const listeners: (() => boolean)[] = []

if (typeof window !== 'undefined') {
  window.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape') return
    for (const listener of [...listeners].reverse()) if (listener()) return
  })
}

export const back: Back = {
  onBack: (listener) => {
    listeners.push(listener)
    return () => {
      const at = listeners.lastIndexOf(listener)
      if (at >= 0) listeners.splice(at, 1)
    }
  },
}
