import { expect, test } from 'vitest'
import { isLong, lastRows, rowsOf } from './rows'

test.each([
  '忙了一上午，累不累？',
  '这么晚还没睡？|我在呢，想聊点什么吗？',
  '主人早，今天天气我帮你看了，|出门前问我一声。',
  '嗯，我今天在回家的路上看见一只很小很小的猫',
])('%s', (rows) => expect(rowsOf(rows.replace('|', ''))).toEqual(rows.split('|')))

test('of a long text the end is left, short enough for the titles to float on', () => {
  const heard = '我今天在回家的路上看见一只很小很小的猫，它一直跟着我走到了楼下的小店门口'
  expect(isLong(heard)).toBe(true)
  expect(isLong(lastRows(heard))).toBe(false)
  expect(lastRows(heard)).toMatch(/^….*它一直跟着我走到了楼下的小店门口$/)
  expect(lastRows('我今天')).toBe('我今天')
})
