import type { ReduceMotion } from './contract'

const query = () => window.matchMedia('(prefers-reduced-motion: reduce)')

export const reduceMotion: ReduceMotion = {
  current: async () => query().matches,
  onChange: (listener) => {
    const watched = query()
    const changed = () => listener(watched.matches)
    watched.addEventListener('change', changed)
    return () => watched.removeEventListener('change', changed)
  },
}
