import { expect, test } from 'vitest'
import { bodyTurn, legacyHeardRoute } from './homeRoute'

test.each([
  ['给我念一封信', 'read'],
  ['念封信哄我睡', 'bedtime'],
  ['我今天吃了两碗饭', 'slim'],
  ['我吃了，再来一份', 'order'],
  ['65.5 公斤', 'slim'],
  ['提醒我写日记', 'face'],
  ['别写信了', 'face'],
  ['拿写信打比方', 'face'],
  ['帮我写封信', 'letter'],
  ['想吃'.padEnd(41, '肉'), 'face'],
])('for an older server %s is %s', (text, route) => {
  expect(legacyHeardRoute(text)).toBe(route)
})

test('body data goes only with a turn about the body', () => {
  const turns = [' 跳过 ', '我瘦了两斤', '体重目标是多少', '今天天气好', '我不知道去哪']
  expect(turns.map(bodyTurn)).toEqual([true, true, true, false, false])
})
