import { expect, test } from 'vitest'
import { type CheckoutSnapshot, hashText, orderPayload, payloadHash } from './payload'
import { refusalOf } from './refusal'

const HOME = { contact: '其其格', phone: '13800138000', address: '青城路 8 号', addr: '青城路 8 号' }

const checkout = (part: Partial<CheckoutSnapshot> = {}): CheckoutSnapshot => ({
  lines: [
    { id: 'b', name: '饼', emoji: '🫓', qty: 1 },
    { id: 'a', name: '茶', emoji: '🍵', qty: 2 },
  ],
  dineMode: 'dine_in',
  partySize: 2,
  reserveAt: '',
  noteText: '',
  deliveryInfo: null,
  paymentMethod: 'alipay',
  allFree: false,
  payable: 38.4,
  usingPoints: false,
  waysKnown: true,
  onlineOk: true,
  ...part,
})
const none = () => null

test('the hash goes over UTF-16 units, and knows an order by its dishes', () => {
  expect([hashText('abc'), hashText('堂')]).toEqual(['1a47e90b', '074b5845'])
  const order = orderPayload(checkout(), none)
  const turned = orderPayload(checkout({ lines: checkout().lines.toReversed() }), () => ({ 辣度: '微辣' }))
  expect(payloadHash(turned)).toBe(payloadHash(order))
  expect(payloadHash({ ...order, note: '' })).not.toBe(payloadHash(order))
})

test.each([
  [{}, '[堂食·2人]'],
  [{ dineMode: 'takeout' }, '[外带]'],
  [{ dineMode: 'takeout', reserveAt: '18:30', noteText: ' 少辣 ' }, '[外带·预约18:30]｜备注：少辣'],
  [{ dineMode: 'delivery', deliveryInfo: HOME }, '外卖送：青城路 8 号｜收货人：其其格｜电话：13800138000'],
  [{ dineMode: 'shipping', deliveryInfo: HOME }, '快递寄：青城路 8 号｜收件人：其其格｜电话：13800138000'],
] as [Partial<CheckoutSnapshot>, string][])('the kitchen reads %o as %s', (part, note) => {
  expect(orderPayload(checkout(part), none)).toMatchObject({ note, expectedTotalCents: 3840 })
})

test.each([
  ['nothing is missing', {}, null],
  ['nobody said how many they are', { partySize: null }, '几位用餐？'],
  ['the phone number is too short', { dineMode: 'delivery', deliveryInfo: { ...HOME, phone: '1380' } }, 'address'],
  ['a guest wants to pay', { guest: true }, '先验个手机号'],
  ['a guest orders what is free', { guest: true, allFree: true, paymentMethod: 'pay_at_store' }, null],
  ['no way to pay is chosen', { paymentMethod: 'pay_at_store' }, '选一下付款方式'],
  ['the way to pay is closed', { onlineOk: false }, '暂不可用'],
] as [string, Partial<CheckoutSnapshot> & { guest?: boolean }, string | null][])('%s', (_name, part, expected) => {
  const refusal = refusalOf(checkout(part), part.guest ? null : { id: '1' })
  expect(refusal && 'dialog' in refusal ? refusal.dialog.title : (refusal?.because ?? null)).toBe(expected)
})
