/*
 * Pins the shift to UTC+8 in both formats, and what they give for null and for text that is no
 * time.
 */
import { expect, test } from 'vitest'
import { bjDate, bjDateTime } from './bjDate'

// 16:30Z plus eight hours is 00:30 of the next day. The unreadable text is merely cut, after 10 or
// 16 characters.
test.each([
  ['2026-03-07T16:30:00Z', '2026-03-08', '2026-03-08 00:30'],
  ['2026-03-07T10:00:00+08:00', '2026-03-07', '2026-03-07 10:00'],
  ['2026-03-07T昨天下午三点', '2026-03-07', '2026-03-07 昨天下午三'],
  [null, '', ''],
])('%s in UTC+8', (time, date, dateTime) => {
  expect([bjDate(time), bjDateTime(time)]).toEqual([date, dateTime])
})
