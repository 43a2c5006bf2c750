// A finger pushes a row sideways; a browser lets a mouse do that nowhere. Here it can, in every row of the app.

const DRAG_FROM = 6
/** Past this share of a page, letting go turns it. */
const TURNS_FROM = 0.15

const overflows = (value: string) => value === 'auto' || value === 'scroll'

/** The row under the pointer, unless something closer takes the movement itself. */
function rowUnder(target: EventTarget | null, taken: (style: CSSStyleDeclaration, node: Element) => boolean) {
  for (let node = target instanceof Element ? target : null; node; node = node.parentElement) {
    const style = getComputedStyle(node)
    if (overflows(style.overflowX) && node.scrollWidth > node.clientWidth) return node as HTMLElement
    if (taken(style, node)) return null
  }
  return null
}

const takesDrags = (style: CSSStyleDeclaration, node: Element) =>
  style.touchAction === 'none' || node.matches('input, textarea, iframe, video')

const goesUpAndDown = (style: CSSStyleDeclaration, node: Element) =>
  overflows(style.overflowY) && node.scrollHeight > node.clientHeight

/** A row of pages comes to rest at one of them, at most one away from where the drag began. */
function settle(row: HTMLElement, from: number, snap: string) {
  const width = row.clientWidth
  const pushed = row.scrollLeft - from
  const step = Math.abs(pushed) > width * TURNS_FROM ? Math.sign(pushed) : 0
  const rest = Math.min((Math.round(from / width) + step) * width, row.scrollWidth - width)
  // The drag's own movements also fire "scrollend", and some only now: so the row's place is checked.
  const snapAtRest = () => {
    if (Math.abs(row.scrollLeft - rest) > 1) return
    row.style.scrollSnapType = snap
    row.removeEventListener('scrollend', snapAtRest)
  }
  row.addEventListener('scrollend', snapAtRest)
  // The framework puts a `scrollTo` of its own on its rows.
  row.scroll({ left: rest, behavior: 'smooth' })
  snapAtRest()
}

function drag(down: PointerEvent) {
  if (down.pointerType !== 'mouse' || down.button !== 0) return
  const row = rowUnder(down.target, takesDrags)
  if (!row) return
  const from = row.scrollLeft
  const snap = row.style.scrollSnapType
  const ended = new AbortController()
  let dragging = false

  const moved = (event: PointerEvent) => {
    const pushed = down.clientX - event.clientX
    if (!dragging && Math.abs(pushed) < DRAG_FROM) return
    if (snap) row.style.scrollSnapType = 'none'
    dragging = true
    getSelection()?.removeAllRanges()
    row.scrollLeft = from + pushed
  }
  const released = () => {
    ended.abort()
    if (!dragging) return
    if (snap) settle(row, from, snap)
    // The press was a drag: what lies under the pointer is not clicked.
    const swallow = (event: Event) => {
      event.preventDefault()
      event.stopPropagation()
    }
    addEventListener('click', swallow, { capture: true, once: true })
    setTimeout(() => removeEventListener('click', swallow, true))
  }
  const { signal } = ended
  addEventListener('pointermove', moved, { signal, capture: true })
  addEventListener('pointerup', released, { signal, capture: true })
  addEventListener('pointercancel', released, { signal, capture: true })
}

function turnWheel(event: WheelEvent) {
  if (event.deltaX || event.shiftKey || event.ctrlKey) return
  const row = rowUnder(event.target, goesUpAndDown)
  if (!row || row.style.scrollSnapType) return
  // A page that scrolls up and down has the wheel to itself.
  for (let node = row.parentElement; node; node = node.parentElement) {
    if (goesUpAndDown(getComputedStyle(node), node)) return
  }
  row.scrollLeft += event.deltaY
}

export function letMouseSwipe() {
  addEventListener('pointerdown', drag, { capture: true, passive: true })
  addEventListener('wheel', turnWheel, { passive: true })
}
