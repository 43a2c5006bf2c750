import { expect, test } from 'vitest'
import { caretIn, withTyped } from './typedMeanwhile'

test.each([
  // before, after, what the field reports, the text with both
  ['今天', '今天\n\n下雪了', '今天冷', '今天冷\n\n下雪了'],
  ['今天', '今天\n\n下雪了', '天', '天\n\n下雪了'],
  ['', '下雪了', '冷', '冷\n\n下雪了'],
  ['今天\n\n', '今天\n\n下雪了', '今天\n\n冷', '今天\n\n冷\n\n下雪了'],
  // Another device has changed a word.
  ['今天冷。明天', '昨天冷。明天', '今天冷。明天见', '昨天冷。明天见'],
  ['今天冷。明天', '今天很冷。明天', '今冷。明天', '今很冷。明天'],
  // The phone had shown the new text.
  ['今天', '今天\n\n下雪了', '今天\n\n下雪了！', '今天\n\n下雪了！'],
  ['今天', '今天\n\n下雪了', '今天冷\n\n下雪了', '今天冷\n\n下雪了'],
  ['今天', '今天\n\n下雪了', '今天\n\n下雪', '今天\n\n下雪'],
])('%j becomes %j while the field reports %j', (before, after, now, both) => {
  expect(withTyped(after, [before], now)).toBe(both)
})

test('of two passages that arrive within a moment, the field may show only the first', () => {
  const shown = ['今天', '今天\n\n下雪了']
  expect(withTyped('今天\n\n下雪了\n\n想家', shown, '今天冷\n\n下雪了')).toBe('今天冷\n\n下雪了\n\n想家')
})

test.each([
  ['今天|', '今天|\n\n下雪了'],
  ['今|天', '今|天\n\n下雪了'],
  ['|', '下雪了|'],
  ['今天\n\n|', '今天\n\n下雪了|'],
  ['今天冷。明|天', '昨天冷。明|天'],
  // Another tab has written on in the same line.
  ['今天|', '今天下雪了|'],
])('the caret in %j is then in %j', (before, after) => {
  const [text, now] = [before, after].map((marked) => marked.replace('|', ''))
  expect(caretIn(now!, text!, before.indexOf('|'))).toBe(after.indexOf('|'))
})
