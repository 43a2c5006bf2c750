/*
 * Runs `keepTrying` on fake timers and notes the second of each try, to pin its growing pauses,
 * its rest while unseen and its end after success.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keepTrying } from './pause'
import { createStore } from './store'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('what fails is tried less and less often, not while nobody sees it, and at once for who comes back', async () => {
  const seen = createStore(true)
  const began = Date.now()
  const tries: number[] = []
  let works = false
  keepTrying(async () => {
    tries.push((Date.now() - began) / 1000)
    return works
  }, seen)
  await vi.advanceTimersByTimeAsync(90_000)
  // Pauses of 4 and 8 seconds, then 16 each time. The next try would come at 92, after the 90
  // seconds.
  expect(tries.splice(0)).toEqual([0, 4, 12, 28, 44, 60, 76])

  seen.set(false)
  await vi.advanceTimersByTimeAsync(600_000)
  seen.set(true)
  await vi.advanceTimersByTimeAsync(5000)
  // 90 + 600 seconds: a try at once, then the first pause of 4 again.
  expect(tries.splice(0)).toEqual([690, 694])

  works = true
  await vi.advanceTimersByTimeAsync(600_000)
  seen.set(false)
  seen.set(true)
  // Due 8 seconds after 694. Its success ends the subscription too, so coming back starts nothing.
  expect(tries).toEqual([702])
})
