import { expect, test } from 'vitest'
import { normalizeTrackedOrder } from '@/services/ordering/trackedOrder'
import { orderLine, orderTag, shownOrder, timeTag } from './homeRules'

const NOW = new Date(2026, 2, 5, 12).getTime()
const AT = new Date(2026, 2, 5, 9, 7).getTime()

test.each([
  [AT, undefined, '09:07'],
  [AT, AT - 300_000, ''],
  [AT, AT - 300_001, '09:07'],
  [new Date(2026, 2, 4, 23, 59).getTime(), undefined, '3月4日 23:59'],
])('a message at %d after one at %d is tagged "%s"', (ts, before, tag) => {
  expect(timeTag(ts, before, NOW)).toBe(tag)
})

const watching = (status: string, ahead: number | null = null) => ({
  active: normalizeTrackedOrder({ id: 'o1', pickup_no: 'A07', status }),
  ahead,
  etaMin: ahead === null ? null : 4,
})

test('only an order that is still to be fetched is shown', () => {
  const tags = ['placed', 'ready', 'done', 'cancelled'].map((status) => orderTag(shownOrder(watching(status))))
  expect(tags).toEqual(['A07 已下单', 'A07 可以取了', '', ''])
})

test('nobody ahead is not the same as not knowing', () => {
  expect(orderLine(watching('making', 0))).toBe('板前制作中 · 前面0单 · 约4分钟')
  expect(orderLine(watching('making'))).toBe('板前制作中 · 前面…单 · 约…分钟')
})
