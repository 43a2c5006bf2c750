import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createBook } from './book'
import { createStrip } from './strip'

const WIDTH = 400

function threePages() {
  const book = createBook()
  book.layOut({ body: '一行。\n'.repeat(30), photos: [] }, { width: WIDTH, height: 650 })
  expect(book.getSnapshot().pages).toHaveLength(3)
  const effects = { scrollTo: vi.fn(), openDrawer: vi.fn() }
  return { ...effects, strip: createStrip(book, effects), page: () => book.getSnapshot().index }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a page is open once 60 % of it shows, and the mascot hides until the pages rest', () => {
  const { strip, page } = threePages()
  strip.hold()
  strip.scrolled(0.55 * WIDTH)
  vi.runAllTimers()
  expect([page(), strip.dragged.getSnapshot()]).toEqual([0, true])
  strip.scrolled(0.65 * WIDTH)
  strip.letGo()
  vi.runAllTimers()
  expect([page(), strip.dragged.getSnapshot()]).toEqual([1, false])
})

test.each([
  [50, 30, 1],
  [50, 70, 0],
  [40, 0, 0],
])('a swipe %i up and %i sideways opens the drawer %i times', (up, sideways, times) => {
  const { strip, openDrawer } = threePages()
  strip.touchBegan({ x: 200, y: 300 })
  strip.touchEnded({ x: 200 - sideways, y: 300 - up })
  expect(openDrawer).toHaveBeenCalledTimes(times)
})

test.each([
  [24, 0],
  [25, 1],
])('a drag %i past the last page opens it %i times, and the page comes back', (past, times) => {
  const { strip, openDrawer, scrollTo } = threePages()
  strip.hold()
  strip.scrolled(2 * WIDTH + past)
  strip.letGo()
  vi.runAllTimers()
  expect(openDrawer).toHaveBeenCalledTimes(times)
  expect(scrollTo).toHaveBeenLastCalledWith(2 * WIDTH, true)
})

test('quick keys add up, and stop at the first page', () => {
  const { strip, scrollTo } = threePages()
  for (const by of [-1, 1, 1] as const) strip.turn(by, true)
  expect(scrollTo.mock.calls.map(([x]) => x)).toEqual([0, WIDTH, 2 * WIDTH])
})

test('the second jump to a kept page does not take back a turn that came between', () => {
  const { strip, scrollTo } = threePages()
  const again = strip.jumpTo(0)
  again()
  strip.turn(1, true)
  again()
  expect(scrollTo.mock.calls.map(([x]) => x)).toEqual([0, 0, WIDTH])
})
