import { expect, test } from 'vitest'
import { withoutCourtesy } from './courtesy'

test.each([
  '嗯麻烦你明早七点叫我就行了谢谢',
  '请问明早七点叫我好吗？',
  '明早七点叫我可以吗辛苦啦',
  '明早七点叫我，嗯就这样吧',
])('%s says no more than the request', (said) => {
  expect(withoutCourtesy(said)).toBe('明早七点叫我')
})

test.each([
  '来一份就行了',
  '要是八点起就好了',
  '现在下单可以吗',
  '提醒我问老板行不行',
  '闹钟关了吗',
  '跟妈妈说谢谢',
  '发微信：麻烦你了',
  '记一下暗号是嗯嗯',
  '提醒我还花呗',
  '叫我小谢',
  '来碗汤，谢谢',
  '我要两份',
  '那就六点半了',
  '请假',
])('%s means all its words', (said) => {
  expect(withoutCourtesy(said)).toBe(said)
})
