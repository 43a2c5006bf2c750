import { expect, test } from 'vitest'
import { fmtWhen, nextOccurrence, parseWhen, yearlyBefore } from './when'

/** A Thursday. */
const NOW = new Date(2026, 11, 17, 14)

const read = (text: string, now = NOW) => fmtWhen(parseWhen(text, now).at, now)

test.each([
  ['十分钟后', '今天 14:10'],
  ['2小时后', '今天 16:00'],
  ['半小时后', '今天 14:30'],
  ['120分钟后', '今天 16:00'],
  ['一百二十分钟后', '今天 16:00'],
  ['1.5小时后', '今天 15:30'],
  ['一小时二十分钟后', '今天 15:20'],
  ['十分钟以后', '今天 14:10'],
  ['12345分钟后', ''],
  ['123点', ''],
  ['明早7点半', '明天 07:30'],
  ['今晚八点', '今天 20:00'],
  ['明晚八点', '明天 20:00'],
  ['后天中午', '后天 12:00'],
  ['明天中午1点', '明天 13:00'],
  ['大后天晚上9点', '12月20日 21:00'],
  ['明天', '明天 09:00'],
  ['三点一刻', '今天 15:15'],
  ['8:05', '今天 20:05'],
  ['25点', '明天 01:00'],
  ['早上8点', '明天 08:00'],
  ['今天3点', '今天 15:00'],
  ['今天1点', '今天 01:00'],
  ['今早8点', '今天 08:00'],
  ['今天早上8点', '今天 08:00'],
  ['凌晨12点', '明天 00:00'],
  ['晚上12点', '明天 00:00'],
  ['今晚一点', '明天 01:00'],
  ['明天半夜两点', '后天 02:00'],
  ['明天凌晨两点', '明天 02:00'],
  ['深夜11点', '今天 23:00'],
  ['周四', '今天 09:00'],
  ['周三', '12月23日 09:00'],
  ['下周一', '12月21日 09:00'],
  ['下下周一', '12月28日 09:00'],
  ['下个礼拜五', '12月25日 09:00'],
  ['12月17日', '今天 09:00'],
  ['明天早一点', '明天 09:00'],
  ['明天多喝一点水', '明天 09:00'],
  ['明天八点三楼开会', '明天 08:00'],
  ['明早一点', '明天 01:00'],
  ['明早七点一定', '明天 07:00'],
  ['明早七点一起跑步', '明天 07:00'],
  ['明早七点十一起床', '明天 07:11'],
])('at 14:00, %s is %s', (text, at) => {
  expect(read(text)).toBe(at)
})

test('the same words mean another time at another hour', () => {
  expect(read('3点', new Date(2026, 11, 17, 16))).toBe('明天 03:00')
  expect(read('今晚一点', new Date(2026, 11, 17, 0, 20))).toBe('今天 01:00')
  expect(read('零点', new Date(2026, 11, 17, 10))).toBe('明天 00:00')
  expect(read('下周日', new Date(2026, 11, 20, 14))).toBe('12月27日 09:00')
})

test('a date that has passed is next year’s', () => {
  expect(parseWhen('3月5日', NOW).at).toEqual(new Date(2027, 2, 5, 9))
})

test.each([
  ['明天下午3点提醒我开会', '   提醒我开会'],
  ['一个半小时后关火', ' 关火'],
  ['早一点睡', '早一点睡'],
])('%s leaves "%s"', (text, rest) => {
  expect(parseWhen(text, NOW).rest).toBe(rest)
})

test('29 February comes round every year', () => {
  expect(nextOccurrence(2, 29, new Date(2026, 0, 10))).toEqual({ date: new Date(2026, 1, 28), inDays: 49 })
  expect(nextOccurrence(2, 29, new Date(2027, 2, 1)).date).toEqual(new Date(2028, 1, 29))
  expect(nextOccurrence(12, 17, NOW).inDays).toBe(0)
  expect(yearlyBefore(2, 29, 1)).toEqual({ month: 2, day: 27 })
  expect(yearlyBefore(1, 2, 3)).toEqual({ month: 12, day: 30 })
})
