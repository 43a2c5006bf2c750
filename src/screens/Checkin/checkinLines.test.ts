import { expect, test } from 'vitest'
import type { ReviewResult } from './checkin'
import { awardLine, bigLine, resultMessage, valueLine, withPhrase } from './checkinLines'
import { DEFAULT_OFFER } from './offer'

test.each([
  [150, '1 积分 = 1.5 元'],
  [100, '1 积分 = 1 元'],
  [40, '3 积分 = 1 元'],
])('a point of %i cents: %s', (cents, line) => expect(valueLine(cents)).toBe(line))

test.each([
  [0, true, '传一张照片就能拿 3 积分，还送霸王早餐，3 张拿 5'],
  [2, false, '现在能拿 3 积分，再加 1 张拿 5'],
  [3, true, '已经 3 张，能拿最高 5 积分'],
])('%i photos, breakfast %s: %s', (photos, breakfast, line) =>
  expect(awardLine({ ...DEFAULT_OFFER, breakfast }, photos)).toBe(line),
)

test.each([
  ['', '分量很足'],
  ['好吃', '好吃，分量很足'],
  ['好，吃。, \n', '好，吃，分量很足'],
  ['好'.repeat(298), `${'好'.repeat(298)}，分`],
])('a quick phrase, case %#', (text, after) => expect(withPhrase(text, '分量很足')).toBe(after))

test.each([
  [3, 'public', '+3 积分', '发出去了，现在一共 120 积分'],
  [0, 'public', '谢谢！', '发出去了（今天已经领过晒单积分了，明天再晒还有）'],
  [0, 'pending', '收到了', '发出去了'],
  [null, 'public', '谢谢！', '发出去了'],
])('an award of %s for a review that is %s', (award, status, ...lines) => {
  const result = { award, status, points: 120, message: '' } as ReviewResult
  expect([bigLine(result), resultMessage(result)]).toEqual(lines)
})
