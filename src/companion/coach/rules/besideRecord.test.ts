/*
 * Checks which part of a spoken text is left for others once the coach has taken its own, with the
 * kind that `routeBody` itself finds.
 */
import { expect, test } from 'vitest'
import { besideRecord } from './besideRecord'
import { routeBody } from './routeBody'

test.each([
  ['早上称了一下，128.5斤，又瘦了，好开心', ''],
  ['帮我记一下体重65公斤', ''],
  ['我今天130斤，对牛奶过敏', '对牛奶过敏'],
  ['我七十公斤明天六点叫我起床', '明天六点叫我起床'],
  ['我今天130斤，记一下买牛奶', '记一下买牛奶'],
  ['我今天130斤，算胖吗', '算胖吗'],
  ['今天102斤，记一下校服买一六五的', '记一下校服买一六五的'],
  ['今天130斤，吃了碗面', '吃了碗面'],
  ['宝宝今天十四斤二两，我65公斤，九点提醒我带他打疫苗', '九点提醒我带他打疫苗'],
  ['六十二点四，复习到十一点叫我睡觉', '复习到十一点叫我睡觉'],
  // The coach offers to place the order.
  ['我吃了一碗米饭，再来个奶茶', ''],
  ['我吃了碗面500大卡，对花生过敏', '对花生过敏'],
])('%s also asks for or tells “%s”', (text, beside) => {
  // Each text must have a route: on null, reading `kind` throws.
  expect(besideRecord(text, routeBody(text)!.kind)).toBe(beside)
})
