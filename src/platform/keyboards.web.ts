import type { Keyboards } from './contract'

// A touch keyboard makes the visible part of the page shorter than the page.
const SMALLEST_KEYBOARD = 120

/** The page as it was at this width without a keyboard: some browsers make the whole page shorter for it. */
const full = { width: 0, height: 0 }

function covered(view: VisualViewport): number {
  const { innerWidth, innerHeight } = window
  if (innerWidth !== full.width) Object.assign(full, { width: innerWidth, height: 0 })
  full.height = Math.max(full.height, innerHeight)
  const types = document.activeElement?.matches('input, textarea')
  return types ? full.height - view.height - view.offsetTop : 0
}

function onResize(heard: (view: VisualViewport) => void) {
  const view = window.visualViewport
  if (!view) return () => {}
  covered(view)
  const listener = () => heard(view)
  view.addEventListener('resize', listener)
  return () => view.removeEventListener('resize', listener)
}

export const keyboards: Keyboards = {
  onShown: (listener) =>
    onResize((view) => {
      if (covered(view) > SMALLEST_KEYBOARD) listener(view.height + view.offsetTop)
    }),
  onHidden: (listener) =>
    onResize((view) => {
      if (covered(view) <= SMALLEST_KEYBOARD) listener()
    }),
  typeIn: (field) => field?.focus(),
  dismiss: () => (document.activeElement as HTMLElement | null)?.blur(),
}
