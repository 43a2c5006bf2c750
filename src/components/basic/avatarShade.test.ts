import { expect, test } from 'vitest'
import { avatarShade } from './avatarShade'

test.each([
  [1, 'abc', '#22201C'],
  [4194304, '', '#2A2521'],
  [0, '1', '#22201C'],
  [null, null, '#1C1C1E'],
])('seed %j with the name %j is on %s', (seed, initial, shade) => {
  expect(avatarShade(seed, initial)).toBe(shade)
})
