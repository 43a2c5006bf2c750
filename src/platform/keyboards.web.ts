import type { Keyboards } from './contract'

// A touch keyboard makes the visible part of the page shorter than the page.
const SMALLEST_KEYBOARD = 120

const covered = (view: VisualViewport) => window.innerHeight - view.height - view.offsetTop

function onResize(heard: (view: VisualViewport) => void) {
  const view = window.visualViewport
  if (!view) return () => {}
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
  dismiss: () => (document.activeElement as HTMLElement | null)?.blur(),
}
