import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createAutoScroll } from './autoScroll'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function list(content: number) {
  const seen = { y: 0, stops: 0 }
  const scroll = createAutoScroll({
    scrollTo: (y) => {
      seen.y = y
    },
    onStop: () => seen.stops++,
  })
  scroll.measure({ visible: 300 })
  scroll.measure({ content })
  return { scroll, seen }
}

test('pauses, travels to the end in its own time, and stops there', () => {
  const { scroll, seen } = list(1000)
  vi.advanceTimersByTime(1200)
  expect(seen.y).toBe(0)
  vi.advanceTimersByTime(40 * 1166)
  expect(seen.y).toBeCloseTo(699.6)
  expect(seen.stops).toBe(0)
  vi.advanceTimersByTime(40)
  expect(seen).toEqual({ y: 700, stops: 1 })
  scroll.measure({ content: 2000 })
  vi.advanceTimersByTime(60_000)
  expect(seen).toEqual({ y: 700, stops: 1 })
})

test('a touch before it starts keeps it still for good', () => {
  const { scroll, seen } = list(1000)
  vi.advanceTimersByTime(600)
  scroll.stop()
  scroll.measure({ content: 1200 })
  vi.advanceTimersByTime(60_000)
  expect(seen).toEqual({ y: 0, stops: 1 })
})

test('a menu that fits stays where it is, and one out of sight rests', () => {
  const short = list(280)
  const hidden = list(1000)
  vi.advanceTimersByTime(1500)
  hidden.scroll.halt()
  const { y } = hidden.seen
  vi.advanceTimersByTime(60_000)
  expect(short.seen).toEqual({ y: 0, stops: 0 })
  expect(hidden.seen).toEqual({ y, stops: 0 })
  hidden.scroll.arm()
  vi.advanceTimersByTime(1240)
  expect(hidden.seen.y).toBeCloseTo(y + 0.6)
})
