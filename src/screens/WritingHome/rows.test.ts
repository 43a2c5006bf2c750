import { expect, test } from 'vitest'
import { rowsOf } from './rows'

test.each([
  '忙了一上午，累不累？',
  '这么晚还没睡？|我在呢，想聊点什么吗？',
  '主人早，今天天气我帮你看了，|出门前问我一声。',
  '嗯，我今天在回家的路上看见一只很小很小的猫',
])('%s', (rows) => expect(rowsOf(rows.replace('|', ''))).toEqual(rows.split('|')))
