/*
 * Checks that one guarded card sets a lasting mark for an identity, which then filters later cards
 * and blocks taps on earlier ones.
 */
import { beforeEach, expect, test } from 'vitest'
import { clearAllergyGuard, FIXED, tapBlock, visibleChoices } from './dairyGuard'

const tea = { ingredients: ['砖茶', '牛奶'] }
const lamb = { ingredients: ['羊肉'] }
/**
 * Covers ingredients given as plain text, and a dish that only its warning gives away.
 */
const items = [tea, lamb, { ingredients: '芝士' }, { ingredients: ['面'], warning: '奶过敏者慎点' }]

// The marks live in module state and would otherwise leak into the next test.
beforeEach(() => clearAllergyGuard())

test('after one guarded card, dairy is hidden on every card and refused on the old ones', () => {
  expect(visibleChoices({ items })).toEqual(items)
  expect(tapBlock(tea)).toBeNull()

  expect(visibleChoices({ items, allergyGuard: 'dairy' })).toEqual([lamb])
  expect(visibleChoices({ items })).toEqual([lamb])
  expect([tapBlock(tea), tapBlock(lamb), tapBlock(undefined)]).toEqual([FIXED, null, null])
})

test('a mark belongs to one identity', () => {
  for (const identity of [undefined, 'u:1']) visibleChoices({ allergyGuard: 'dairy' }, identity)
  // Passing an argument deletes one mark instead of clearing them all, so u:1 stays guarded.
  clearAllergyGuard('')
  expect([tapBlock(tea), tapBlock(tea, 'u:1'), tapBlock(tea, 'u:2')]).toEqual([null, FIXED, null])
})
