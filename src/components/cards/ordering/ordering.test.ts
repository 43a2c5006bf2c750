import { expect, test } from 'vitest'
import { type Summary, shownRows } from '../common/summary'
import { basketOf, choiceOf, deliverySummary, orderSummary } from './ordering'

const rowsOf = ({ rows }: Pick<Summary, 'rows'>) =>
  Object.fromEntries(shownRows(rows).map(({ label, value }) => [label, value]))

test.each([
  [
    { name: '沙拉', price: '18' },
    { price: 18, reply: '我要沙拉' },
  ],
  [
    { price: 0, reply_text: '就它了' },
    { price: null, priceText: '¥0', reply: '就它了' },
  ],
  [{ price: 'ask' }, { price: null, priceText: '价格待定' }],
  [{ image: '/a.jpg' }, { address: 'https://host/a.jpg' }],
  [{ image: '', image_url: 'a.jpg' }, { address: 'https://host/a.jpg' }],
  [{ image: 'data:image/png;base64,AA' }, { address: 'data:image/png;base64,AA' }],
  [
    { id: 'x', image_key: 'salad' },
    { address: '', photoKey: 'salad' },
  ],
])('the choice %j', (item, choice) => {
  expect(choiceOf(item, 'https://host')).toMatchObject(choice)
})

const tea = { id: 'tea', name: '奶茶', price: 12.1, qty: 3 }
const rib = { id: 'rib', price: 58, line_total: 50 }

test.each([
  ['a member', [tea, rib], false, 0.85, ['¥30', '¥49'], '会员价合计 ¥79'],
  ['a guest', [tea, rib], false, null, ['¥36.3', '¥50'], '当前合计 ¥38'],
  ['a member with an unpriced dish', [tea, { id: 'new' }, null], false, 0.85, ['¥36.3', ''], '当前合计 ¥38'],
  ['a member with nothing', 'none', false, 0.85, [], '当前合计 ¥38'],
  ['a member at the checkout', [tea], true, 0.85, ['¥36.3'], '应付合计 ¥38'],
])('the basket of %s', (_who, items, checkout, rate, amounts, total) => {
  const basket = basketOf({ items, total: '38' }, checkout, rate)
  expect(basket.items.map(({ amount }) => amount)).toEqual(amounts)
  expect(`${basket.totalLabel} ${basket.total}`).toBe(total)
})

test("an order's own facts come first, but for the total; its button carries nothing but the order", () => {
  const order = { id: 'o1', status: 'making', total: 40 }
  const cta = { kind: 'navigate', route: 'Pickup', params: { autoPay: true } }
  const summary = orderSummary({ order, order_id: 'other', pickup_no: 'A12', status: 'done', total: 0, cta })
  expect(rowsOf(summary)).toEqual({ 取餐号: 'A12', 订单号: 'o1', 状态: '制作中', 合计: '¥0' })
  expect(summary.intent).toEqual({ ...cta, params: { order }, label: '打开页面' })
  expect(rowsOf(orderSummary({ status: 'constructor' }))).toEqual({ 状态: 'constructor' })
})

test.each([
  [
    { phone: '138-0013 8000', addr: '88号院3栋1202室' },
    { 手机号: '138****8000', 送到: '88号院3栋****室' },
  ],
  [
    { prefill: { name: '巴图', mobile: 12345 }, contact: '别人' },
    { 收货人: '巴图', 手机号: '123****45' },
  ],
  [{ delivery: { address: '88号院3栋' } }, { 送到: '88号院3栋' }],
  [{ address: '路'.repeat(35) }, { 送到: `${'路'.repeat(34)}…` }],
])('the delivery details %j are shown masked', (payload, rows) => {
  expect(rowsOf(deliverySummary(payload))).toEqual(rows)
})

test('the delivery page is sent the details in full, and the card tells what is missing', () => {
  const { intent, note } = deliverySummary({ phone: '138 0013 8000', returnTo: 'Cart' })
  expect(intent).toMatchObject({ params: { prefill: { contact: '', phone: '13800138000' }, returnTo: 'Cart' } })
  expect(note).toBe('还缺收货人、详细地址，进入外卖页补全后再确认。')
})
