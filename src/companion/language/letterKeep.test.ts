import { expect, test } from 'vitest'
import { letterKeepOf } from './letterKeep'

test.each(['把这封留在手机里', '这封信明天我再看', '那一封存下吧', '微信里那封信帮我收藏'])(
  '%s keeps a letter',
  (text) => expect(letterKeepOf(text)).toBe(true),
)

test.each([
  '这封信别存下',
  '这封信写得真好',
  '把这个留在手机里',
  '我的微信号存在手机里',
  '短信留着',
  '信用卡还款日保存一下',
  '这条信息存起来',
  '相信我，以后再看',
])('%s does not', (text) => expect(letterKeepOf(text)).toBe(false))
