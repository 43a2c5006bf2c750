import { expect, test } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { isLeftToModel, unheardLine } from './leftToModel'

test.each([
  ['孩子噎住了，明早七点叫我', true],
  ['提醒我明天开会我头好晕站不住', true],
  ['记一下我吃错药了', true],
  ['提醒我带哮喘喷雾', false],
  ['晚上九点提醒我打胰岛素', false],
  ['明晚八点提醒我烧炭', true],
  ['明早七点叫我', false],
  ['写篇日记，我撑不住了', true],
])('%s is left to the model: %s', async (text, isLeft) => {
  await setAiConsent(true)
  expect(isLeftToModel(text)).toBe(isLeft)
  await setAiConsent(false)
  expect(isLeftToModel(text)).toBe(false)
  // No model hears it then, so the phone must answer.
  expect(unheardLine(text, '好。').length > 2).toBe(isLeft)
})
