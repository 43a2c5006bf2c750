/*
 * Pins which words `withoutCourtesy` may drop: requests that shrink to one and the same core,
 * requests that keep part of what surrounds them, and texts that must come back whole.
 */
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
  ['可以把闹钟改到6:30吗', '把闹钟改到6:30'],
  ['能八点提醒我告诉老师浇花吗', '八点提醒我告诉老师浇花'],
  ['那你别提醒我吃药了', '别提醒我吃药了'],
  ['我也来一份羊排就行了', '我也来一份羊排'],
  ['孩子要两个堡，来一份羊排就行了', '孩子要两个堡，来一份羊排'],
  ['先取消闹钟', '取消闹钟'],
  ['算了，来一碗羊汤就行了', '算了，来一碗羊汤'],
  ['半个小时后叫我就行了', '半个小时后叫我'],
  ['十分钟后提醒我就行了', '十分钟后提醒我'],
])('%s asks for %s', (said, request) => {
  expect(withoutCourtesy(said)).toBe(request)
})

// Here the seemingly polite words carry meaning: an amount, a question, a wish, or text to pass
// on.
test.each([
  '来一份就行了',
  '算了一份羊排就行了',
  '先把闹钟关了',
  '先别提醒我吃药',
  '能告诉我记了什么吗',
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
