/*
 * Pins the drawer's two texts: the member line and the recent lines.
 */
import { expect, test } from 'vitest'
import { memberLine, recentLines } from './lines'

test.each([
  [{ member_discount_rate: 0.85, points: 120 }, '会员 · 全场 8.5 折 · 积分 120'],
  [{ member_discount_rate: 1, points: 0 }, '会员 · 积分 0'],
  [{ member_discount_rate: 0 }, '会员'],
])('the member %j', (user, line) => {
  expect(memberLine(user)).toBe(line)
})

// Said in the order D, A, B, A, C: newest first the second A is dropped, and D falls beyond three.
test("the recent lines are the user's own last three, newest first", () => {
  const log = [...'DABAC'].flatMap((text) => [
    { who: 'me' as const, text, at: 0 },
    { who: 'dj' as const, text: '好', at: 0 },
  ])
  expect(recentLines(log)).toEqual(['C', 'A', 'B'])
})
