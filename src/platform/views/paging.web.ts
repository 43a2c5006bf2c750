import type { ViewStyle } from 'react-native'
import type { Paging } from './contract'

const STEPS = new Map<string, -1 | 1>([
  ['ArrowLeft', -1],
  ['ArrowRight', 1],
])

// The framework's own paging lets one flick run over many pages here.
export const paging: Paging = {
  builtIn: false,
  row: { scrollSnapType: 'x mandatory' } as ViewStyle,
  page: { scrollSnapAlign: 'start', scrollSnapStop: 'always' } as ViewStyle,
  moving: { willChange: 'transform, opacity' } as ViewStyle,
  grip: { touchAction: 'none', userSelect: 'none', cursor: 'pointer' } as ViewStyle,
  edgesTurn: true,

  onArrowKey(listener) {
    const pressed = (event: KeyboardEvent) => {
      const step = STEPS.get(event.key)
      if (!step || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return
      if (document.querySelector('dialog[open], [aria-modal], input:focus, textarea:focus')) return
      event.preventDefault()
      listener(step)
    }
    window.addEventListener('keydown', pressed)
    return () => window.removeEventListener('keydown', pressed)
  },
}
