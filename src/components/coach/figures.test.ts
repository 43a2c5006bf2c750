import { expect, test } from 'vitest'
import { barHeights, fillPercent } from './figures'

test('days of one weight are bars of half the range, and no bar leaves its box', () => {
  const size = { height: 42, least: 6, range: 34, margin: 0.3 }
  expect(barHeights([80, 80], size).map(Math.round)).toEqual([23, 23])
  expect(barHeights([250, 30], size).map(Math.round)).toEqual([40, 6])
})

test.each([
  [1, 200, 1],
  [2400, 2000, 100],
  [-5, 2000, 0],
  [500, 0, 0],
])('%d of %d fills %d percent', (now, goal, percent) => expect(fillPercent(now, goal)).toBe(percent))
