/*
 * Feeds timed samples to the detector and checks which ones complete a shake, then which line
 * follows.
 */
import { expect, test } from 'vitest'
import { createShakeDetector, SHAKE_LINES, shakeLine } from './shake'

const every60 = (from: number, to: number) => Array.from({ length: (to - from) / 60 + 1 }, (_, n) => from + n * 60)

// 501 comes 251 ms after 250, so the run restarts and completes at 1101. After the shake at 600
// the cooldown lasts until 8600, and 8640 is the next sample.
test.each<[string, number[], number[]]>([
  ['too short', every60(0, 540), []],
  ['long enough', every60(0, 1200), [600]],
  ['with pauses up to a quarter second', [0, 250, 500, 600], [600]],
  ['begun anew after a longer pause', [0, 250, ...every60(501, 1101)], [1101]],
  ['again only after eight seconds', every60(0, 9000), [600, 8640]],
])('shaking %s', (_name, strongAt, shakesAt) => {
  const { feed } = createShakeDetector()
  const shakes = strongAt.filter((t) => {
    const shook = feed({ x: 2, t })
    // A sample at rest returns false but does not break the run.
    expect(feed({ z: 1, t: t + 1 })).toBe(false)
    return shook
  })
  expect(shakes).toEqual(shakesAt)
})

test('a free fall counts, a broken sample does not, and a reset keeps the cooldown', () => {
  const { feed, reset } = createShakeDetector()
  expect(every60(0, 600).some((t) => feed({ x: Number.NaN, t }))).toBe(false)
  // Without axes the sample is 0 g, which is 1 g from rest.
  expect(every60(1000, 1600).some((t) => feed({ t }))).toBe(true)
  reset()
  expect(every60(2000, 3200).some((t) => feed({ t }))).toBe(false)
})

test('the same complaint never comes twice running', () => {
  expect(shakeLine(SHAKE_LINES[0], () => 0)).toBe(SHAKE_LINES[1])
  expect(shakeLine(SHAKE_LINES[3], () => 0.99)).toBe(SHAKE_LINES[2])
})
