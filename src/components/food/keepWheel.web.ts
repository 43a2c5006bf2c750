import type { ScrollView } from 'react-native'

/**
 * Keeps the mouse wheel for a list until it is at its end: the chat around it would take every turn
 * for itself. Gives the function that ends this.
 */
export function keepWheel(list: ScrollView | null, onWheel: () => void): (() => void) | undefined {
  const node = list?.getScrollableNode() as HTMLElement | undefined
  if (!node) return
  const turned = (event: WheelEvent) => {
    onWheel()
    const room = event.deltaY < 0 ? node.scrollTop : node.scrollHeight - node.clientHeight - node.scrollTop
    if (room >= 1) event.stopPropagation()
  }
  node.addEventListener('wheel', turned, { passive: true })
  return () => node.removeEventListener('wheel', turned)
}
