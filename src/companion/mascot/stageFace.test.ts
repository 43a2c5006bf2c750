/*
 * Runs the mouth on fake timers with a voice and a reaction that can be switched.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { mouthFrame } from './mouth'
import { createMouth } from './stageFace'

afterEach(() => void vi.useRealTimers())

test('the mouth follows the voice, waits for a reaction, moves by itself unmeasured, and closes for good', () => {
  vi.useFakeTimers()
  const now = { loudness: 1 as number | null, acting: true }
  const mouth = createMouth({ loudness: () => now.loudness, acting: () => now.acting })
  const frames = new Set<string>()
  mouth.subscribe(() => frames.add(mouthFrame(mouth.getSnapshot())))

  mouth.startMouth()
  // A second start replaces the first timer; two timers would reach 0.91 instead of 0.7 below.
  mouth.startMouth()
  vi.advanceTimersByTime(450)
  expect(mouth.getSnapshot()).toBe(0)
  now.acting = false
  vi.advanceTimersByTime(45)
  expect(mouth.getSnapshot()).toBe(0.7)

  // Without a measured loudness the built-in waves take over and reach all three frames.
  now.loudness = null
  vi.advanceTimersByTime(5000)
  expect(frames.size).toBe(3)

  mouth.stopMouth()
  vi.advanceTimersByTime(450)
  expect(mouth.getSnapshot()).toBe(0)
})
