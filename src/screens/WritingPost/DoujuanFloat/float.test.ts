import { afterEach, expect, test, vi } from 'vitest'
import { boundsOf, nearestSpot, pointOf } from './spot'
import { createTouch } from './touch'

afterEach(() => void vi.useRealTimers())

test('it goes to the nearer edge, within the free range, and keeps its share of another range', () => {
  const room = { width: 390, height: 800, top: 62, bottom: 90, size: 78, peek: 0.45 }
  const bounds = boundsOf(room)
  expect(bounds).toEqual({ left: -29, right: 367, minY: 62, maxY: 632 })
  expect(nearestSpot({ x: 148, y: -50 }, bounds)).toEqual({ side: 'left', ry: 0 })
  expect(nearestSpot({ x: 149, y: 900 }, bounds)).toEqual({ side: 'right', ry: 1 })
  expect(pointOf(nearestSpot({ x: 0, y: 347 }, bounds), boundsOf({ ...room, bottom: 212 }))).toEqual({ x: -29, y: 286 })
})

test.each([
  ['a tremor is a tap', 449, 4, 'release', 'tap'],
  ['more is a drag', 449, 5, 'release', 'grab follow drop'],
  ['holding still is a long press', 450, 0, 'release', 'longPress follow'],
  ['which may go on as a drag', 450, 30, 'release', 'longPress follow drop'],
  ['a touch that is taken away is nothing', 100, 0, 'interrupt', ''],
] as const)('%s', (_what, heldMs, moved, end, expected) => {
  vi.useFakeTimers()
  const done: string[] = []
  const note = (what: string) => () => void done.push(what)
  const touch = createTouch({
    tap: note('tap'),
    longPress: note('longPress'),
    follow: note('follow'),
    drop: note('drop'),
    grab: (grabbed) => grabbed && done.push('grab'),
  })
  touch.down()
  vi.advanceTimersByTime(heldMs)
  touch.move(moved, -moved)
  touch[end](moved, -moved)
  vi.runAllTimers()
  expect(done.join(' ')).toBe(expected)
})
