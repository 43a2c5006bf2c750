import { expect, test } from 'vitest'
import { type WriteIntent, writeIntentOf } from './writeIntent'

const TYPE = { mode: 'type' } as const

test.each<[string, WriteIntent]>([
  ['我想写日记', TYPE],
  ['投稿', TYPE],
  ['豆卷，帮我写一篇文章，可以吗？', TYPE],
  ['帮我写篇文章，关于猫', TYPE],
  ['我想写篇文章，但是不知道写什么', TYPE],
  ['写日记去了', TYPE],
  ['老师叫我写日记', TYPE],
  ['写日记，别忘了', TYPE],
  ['我要写一本回忆录，关于我的父亲', { mode: 'type', kind: 'book' }],
  ['发给你一个Word', { mode: 'upload' }],
  ['我有本写好的小说', { mode: 'upload' }],
])('%s', (text, intent) => expect(writeIntentOf(text)).toEqual(intent))

test.each(['帮我写篇文章，昨天的AI大会', '写个故事，题目叫《回家》', '写一篇关于孤独的短文章'])(
  '%s is the seed of an article',
  (seed) => expect(writeIntentOf(` ${seed} `)).toEqual({ ...TYPE, seed, seedKind: 'article' }),
)

test.each([
  '',
  `我想写日记${'啊'.repeat(36)}`,
  '看看别人写的文章，我再写日记',
  '我想写信，不是写文章',
  '我不想写日记',
  '我想别写日记了',
  '写小说难吗',
  '昨天写日记了',
  '提醒我晚上八点写日记',
  '定个闹钟写日记',
  '八点叫我写日记',
  '20:30喊我写日记',
  '晚上叫我写日记',
])('%j is no wish to write', (text) => expect(writeIntentOf(text)).toBeNull())
