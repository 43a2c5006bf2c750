import { createStore } from '@/lib/store'
import { createTimers } from '@/lib/timers'
import type { Book } from './book'

// What fingers and keys do to the row of pages. A browser tells neither when a drag begins nor when the
// pages come to rest, so both are worked out here from touches and positions, for the phone too.

const SEEN_SHARE = 0.6
const PAST_THE_END = 24
const SWIPE = { up: 40, sideways: 60 }
const AT_REST_MS = 160

export interface Point {
  x: number
  y: number
}

interface Effects {
  scrollTo(x: number, animated: boolean): void
  openDrawer(): void
}

export function createStrip(book: Book, { scrollTo, openDrawer }: Effects) {
  /** From the start of a drag until the pages rest. */
  const dragged = createStore(false)
  const timers = createTimers()
  let x = 0
  let held = false
  let touchedAt: Point | null = null
  /** Keys are quicker than pages: each press counts from where the one before is heading. */
  let heading: number | null = null
  /** A finger or a key has moved the row since its last jump. */
  let moved = false

  const width = () => book.getSnapshot().size.width
  const last = () => book.getSnapshot().pages.length - 1
  const beyondLast = () => x - last() * width()
  const nearest = () => Math.min(last(), Math.round(x / width()))

  function restSoon() {
    timers.clear()
    timers.after(AT_REST_MS, () => {
      if (held) return
      heading = null
      dragged.set(false)
      if (beyondLast() > 1) scrollTo(last() * width(), true)
    })
  }

  function open() {
    book.show(nearest())
    openDrawer()
  }

  function hold() {
    held = moved = true
    heading = null
  }

  function letGo() {
    held = false
    restSoon()
    if (beyondLast() > PAST_THE_END) open()
  }

  return {
    dragged,
    hold,
    letGo,
    openDrawer: open,
    stop: timers.clear,

    scrolled(to: number) {
      x = to
      if (held) dragged.set(true)
      if (Math.abs(x / width() - nearest()) <= 1 - SEEN_SHARE) book.show(nearest())
      restSoon()
    },

    touchBegan(at: Point) {
      hold()
      touchedAt = at
    },

    touchEnded(at: Point) {
      if (touchedAt && touchedAt.y - at.y > SWIPE.up && Math.abs(at.x - touchedAt.x) < SWIPE.sideways) open()
      touchedAt = null
      letGo()
    },

    /** On a phone the row takes the touch for itself, and then says that it is held. */
    touchLost() {
      touchedAt = null
      held = false
      restSoon()
    },

    /** Turning on from the last page opens the discussion, as a drag does. */
    turn(by: -1 | 1, animated: boolean) {
      const from = heading ?? book.getSnapshot().index
      if (from + by > last()) return open()
      moved = true
      heading = Math.max(0, from + by)
      scrollTo(heading * width(), animated)
      restSoon()
    },

    /** After the pages were laid out anew. Gives a function that jumps once more, unless the user has turned on. */
    jumpTo(index: number): () => void {
      moved = false
      function jump() {
        if (moved) return
        heading = null
        x = index * width()
        scrollTo(x, false)
      }
      jump()
      return jump
    },
  }
}
