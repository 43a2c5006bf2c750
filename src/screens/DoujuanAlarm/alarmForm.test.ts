import { expect, test } from 'vitest'
import { stepped } from './alarmForm'

test.each([
  [55, 5, 55, 0],
  [0, -5, 55, 55],
  [52, 5, 55, 0],
  [3, -5, 55, 55],
  [32, 5, 55, 37],
  [23, 1, 23, 0],
])('%i stepped by %i on a dial up to %i is %i', (value, by, max, next) => expect(stepped(value, by, max)).toBe(next))
