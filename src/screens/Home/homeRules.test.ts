/*
 * These tests pin the wording above messages and around the watched order, against one fixed noon
 * so that the real clock has no say. Orders pass through `normalizeTrackedOrder` first, so the
 * rules meet the shape that the app gives them.
 */
import { expect, test } from 'vitest'
import type { OrderRecord } from '@/api/orders'
import { normalizeTrackedOrder } from '@/services/ordering/trackedOrder'
import { orderLine, orderTag, shownOrder, timeTag } from './homeRules'

const NOW = new Date(2026, 2, 5, 12).getTime()
const AT = new Date(2026, 2, 5, 9, 7).getTime()

// The gap is inclusive: exactly 300000 ms after the last message gives no tag, one more
// millisecond does.
test.each([
  [AT, undefined, '09:07'],
  [AT, AT - 300_000, ''],
  [AT, AT - 300_001, '09:07'],
  [new Date(2026, 2, 4, 23, 59).getTime(), undefined, '3月4日 23:59'],
])('a message at %d after one at %d is tagged "%s"', (ts, before, tag) => {
  expect(timeTag(ts, before, NOW)).toBe(tag)
})

/**
 * Builds the watch state around one order; a null `ahead` brings a null `etaMin` with it, so both
 * are unknown together.
 */
const watching = (status: string, ahead: number | null = null, more: OrderRecord = {}) => ({
  active: normalizeTrackedOrder({ id: 'o1', pickup_no: 'A07', status, ...more }),
  ahead,
  etaMin: ahead === null ? null : 4,
})

test('only an order that is still to be fetched is shown', () => {
  const tags = ['placed', 'ready', 'done', 'cancelled'].map((status) => orderTag(shownOrder(watching(status))))
  expect(tags).toEqual(['A07 已下单', 'A07 可以取了', '', ''])
})

test.each([
  ['placed', { payment_method: 'alipay' }, 'A07 等你付款', '等你付款 · 点这里付款'],
  ['placed', { payment_method: 'alipay', payment_status: 'paid' }, 'A07 已下单', '已下单 · 点这里看进度'],
  ['ready', { source: 'app_menu' }, 'A07 可以取了', '🔔 餐好了！去取餐口找伙伴'],
  ['ready', { source: 'delivery' }, 'A07 已出餐', '做好了，正在叫骑手'],
  ['ready', { source: 'shipping' }, 'A07 已打包', '打好包了，等快递来取'],
])('an order that is %s with %j', (status, more, tag, line) => {
  const watched = watching(status, null, more)
  expect([orderTag(watched.active), orderLine(watched)]).toEqual([tag, line])
})

// Zero must survive as a number, while null becomes "…".
test('nobody ahead is not the same as not knowing', () => {
  expect(orderLine(watching('making', 0))).toBe('板前制作中 · 前面0单 · 约4分钟')
  expect(orderLine(watching('making'))).toBe('板前制作中 · 前面…单 · 约…分钟')
})
