import { expect, test } from 'vitest'
import { memoryLines, orderLines } from './lines'

test.each([
  ['last_order', '', { items: ['甲', '乙', { name: '丙' }, '丁'], mode: 'takeout' }, '上次点了 甲、乙、丙 · 打包走'],
  ['last_order', '', { items: '甲', mode: 'other' }, '上次点了 '],
  ['taste', '辣', '少放', '口味 · 辣：少放'],
  ['taste', '辣', { level: 1 }, '口味 · 辣'],
  ['fulfillment_default', '', 'shipping', '默认次日达'],
  ['fulfillment_default', '', 'other', '默认other'],
  ['constructor', '座位', null, 'constructor · 座位'],
])('a memory of %s %s %j', (kind, key, value, text) => {
  expect(memoryLines([{ id: 1, kind, key, value }])).toEqual([{ id: '1', text }])
})

test.each([
  [{ status: 'placed', payment_method: 'wechat', payment_status: 'unpaid' }, '等你付款'],
  [{ status: 'placed', payment_method: 'wechat', payment_status: 'paid' }, '✅ 已接单'],
  [{ status: 'cancelled', payment_method: 'wechat', payment_status: 'unpaid' }, '已取消'],
  [{ status: 'ready', source: 'delivery' }, '已出餐'],
])('the order %j reads "%s"', (order, status) => {
  expect(orderLines([order])).toMatchObject([{ status, open: status === '已取消' ? null : order }])
})

test('ten orders at most; a state without a label shows as it comes', () => {
  const items = ['甲', '乙'].map((name) => ({ name, qty: 2 }))
  const lines = orderLines(Array.from({ length: 12 }, (_, id) => ({ id, pickup_no: 101, items, status: 'refunded' })))
  expect(lines).toHaveLength(10)
  expect(lines[0]).toMatchObject({ id: '0', pickupNo: '101', text: '甲×2 乙×2', status: 'refunded', open: null })
})
