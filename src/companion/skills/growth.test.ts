import { expect, test } from 'vitest'
import { applyXp, type GrowthState, levelUpLine, progress, unlockedAt, type XpRule } from './growth'

const LATE = new Date(2026, 0, 5, 23, 59).getTime()

test.each([
  [-5, { level: 1, pct: 0 }],
  [59, { level: 1 }],
  [60, { level: 2, into: 0 }],
  [100, { level: 2, into: 40, need: 90, pct: 40 / 90 }],
  [9000, { level: 10, into: 0, need: 0, pct: 1 }],
])('%i points', (xp, reached) => expect(progress(xp)).toMatchObject(reached))

test('a rule earns up to its cap, and anew after the phone’s midnight', () => {
  let state: GrowthState = { xp: 0, day: '2026-01-05', counts: Object.freeze({ chat: 1 }) }
  for (let pat = 0; pat < 9; pat++) state = applyXp(state, 'touch', LATE).state
  expect(state).toEqual({ xp: 16, day: '2026-01-05', counts: { chat: 1, touch: 9 } })
  expect(applyXp(state, 'touch', LATE + 60_000).state).toEqual({ xp: 18, day: '2026-01-06', counts: { touch: 1 } })
})

test('a damaged record starts from nothing, and an unknown rule earns nothing', () => {
  expect(applyXp({ xp: 'many', counts: 3 }, 'note', LATE).state.xp).toBe(5)
  expect(applyXp({ xp: -9 }, 'toString' as XpRule, LATE).state).toEqual({ xp: 0, day: '2026-01-05', counts: {} })
})

test('a new level names what it brings', () => {
  const { leveledUp, level, unlocked } = applyXp({ xp: 290 }, 'share_skill')
  expect([leveledUp, levelUpLine(level, unlocked)]).toEqual([true, '主人！豆卷又长大了一点，一顶小贝雷帽！'])
  expect([unlockedAt(1), unlockedAt(level)]).toEqual([[], ['dance', 'scarf', 'beret']])
})
