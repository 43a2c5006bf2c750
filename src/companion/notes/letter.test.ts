import { expect, test } from 'vitest'
import {
  firstLetterPlan,
  GENERIC_LETTER,
  letterNeedsConsent,
  letterPermDecide,
  letterSaysLocalOnly,
  nextLetterNight,
  trackLetterPerm,
} from './letter'

test('a night counts once, also past midnight', () => {
  const at = (day: number, hour: number) => new Date(2026, 0, day, hour).getTime()
  const { save } = nextLetterNight('2', at(5, 23))
  expect(save).toBe('{"n":3,"key":"2026-01-05"}')
  expect(nextLetterNight(save, at(6, 2))).toEqual({ n: 3, changed: false, save })
  expect(nextLetterNight(save, at(6, 22))).toMatchObject({ n: 4, changed: true })
  expect(nextLetterNight('{', at(6, 22)).n).toBe(1)
})

test.each([
  [{ letter: ' 晚安\n\n主人 ' }, { letter: '晚安 主人', local: false, stopAfterOne: false }],
  [{ firstNight: true }, { letter: GENERIC_LETTER, local: true, stopAfterOne: true }],
  [{ one: true }, { letter: null, local: false, stopAfterOne: true }],
])('the letter for %o', (night, plan) => {
  expect(firstLetterPlan(night)).toEqual(plan)
})

test('what keeps a letter from the speech service', () => {
  expect(['今天头疼', '我72kg', '今天很开心'].map(letterNeedsConsent)).toEqual([true, true, false])
  expect(['只在手机上看', '别送去云端朗读', '他说“别发出去'].map(letterSaysLocalOnly)).toEqual([true, true, false])
})

const says = (textEgressPermission?: boolean) => async () => ({ profile: { textEgressPermission } })
const never = () => new Promise<null>(() => {})
const fails = () => Promise.reject(new Error('disk'))

test.each([
  ['text', says(true), says(), { say: '别发出去' }, { tep: false }],
  ['read', fails, says(true), {}, { unknown: true }],
  ['fresh', says(true), says(false), { closure: false }, { tep: true }],
  ['wait', says(), never, { waitMs: 1 }, { unknown: true }],
  ['initial', says(), says(false), {}, { tep: false }],
  ['closure', says(), says(true), { closure: false }, { tep: false }],
  ['missing', says(), fails, {}, {}],
])('the permission to read a letter aloud: %s', async (why, fresh, first, ask, answer) => {
  trackLetterPerm<object | null>({ id: why }, first()).catch(() => {})
  expect(await letterPermDecide({ id: why }, fresh, ask)).toEqual({ why, unknown: false, ...answer })
})
