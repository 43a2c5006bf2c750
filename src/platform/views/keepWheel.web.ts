import type { KeepWheel } from './contract'

export const keepWheel: KeepWheel = (list, onWheel) => {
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
