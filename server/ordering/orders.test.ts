import { afterEach, beforeEach, expect, test } from 'vitest'
import { createApp } from '../app'
import type { World } from '../world'
import { cancelOrder, moveOrder, ordersOf, payOrder } from './orders'

let server: Awaited<ReturnType<typeof createApp>>
let world: World

beforeEach(async () => {
  server = await createApp()
  world = server.world
  for (const id of ['1', '2']) {
    world.members.set(id, { id, name: '牧民', phone: `1380013800${id}`, points: 20, extra: {} })
    world.sessions.set(`t${id}`, id)
  }
})
afterEach(() => server.app.close())

async function ask(method: 'GET' | 'POST', url: string, { body = {}, token = 't1', key = '' } = {}) {
  const headers = { 'x-token': token, ...(key && { 'idempotency-key': key }) }
  const reply = await server.app.inject({ method, url, headers, ...(method === 'POST' && { payload: body }) })
  return { status: reply.statusCode, ...reply.json() }
}

const BURGER = { items: [{ id: 'burger_naipi', qty: 2 }], payment_method: 'wechat', fulfillment: 'takeout' }

test('one key makes one order, found by that key and by nobody else', async () => {
  const first = await ask('POST', '/api/orders', { body: BURGER, key: 'ord-1' })
  const again = await ask('POST', '/api/orders', { body: BURGER, key: 'ord-1' })
  expect(again.id).toBe(first.id)
  expect(ordersOf(world).all).toHaveLength(1)
  expect(await ask('GET', '/api/orders/by-key/ord-1')).toMatchObject({ found: true, order: { id: first.id } })
  expect(await ask('GET', '/api/orders/by-key/ord-1', { token: 't2' })).toMatchObject({ found: false })
  expect((await ask('GET', '/api/my/orders')).orders).toHaveLength(1)
})

test('another price than the one that was shown is asked about first', async () => {
  const refused = await ask('POST', '/api/orders', { body: { ...BURGER, expected_total_cents: 1 }, key: 'k' })
  expect(refused).toMatchObject({ status: 409, code: 'PRICE_CHANGED', amount_cents: expect.any(Number) })
  const body = { ...BURGER, expected_total_cents: refused.amount_cents }
  expect(await ask('POST', '/api/orders', { body, key: 'k' })).toMatchObject({ amount_cents: refused.amount_cents })
})

test('no dish is sold in a way in which it is not served', async () => {
  const order = (fulfillment: string, ...ids: string[]) =>
    ask('POST', '/api/orders', { body: { ...BURGER, fulfillment, items: ids.map((id) => ({ id, qty: 1 })) } })
  expect(await order('delivery', 'milk_tea', 'guocha')).toMatchObject({ status: 409, error: '铜锅奶茶送不了' })
  expect(await order('shipping', 'bone_marrow', 'jerky', 'guocha')).toMatchObject({
    error: '炭烤牛骨髓、铜锅奶茶寄不了',
  })
  expect(ordersOf(world).all).toEqual([])
  expect(await order('shipping', 'jerky')).toMatchObject({ status: 'placed' })
  expect(await order('dine_in', 'guocha')).toMatchObject({ status: 'placed' })
})

test('no rider is paid for who would not go there; a parcel goes everywhere', async () => {
  const delivery = { contact: '张三', phone: '13812345678', address: '包头市青山区幸福路8号' }
  const order = (fulfillment: string) =>
    ask('POST', '/api/orders', { body: { ...BURGER, items: [{ id: 'jerky', qty: 1 }], fulfillment, delivery } })
  expect(await order('delivery')).toMatchObject({ status: 409, error: expect.stringMatching(/^包头市太远了/) })
  expect(ordersOf(world).all).toEqual([])
  expect(await order('shipping')).toMatchObject({ status: 'placed' })
})

test('gifts and points pay once, and come back with a cancelled order', async () => {
  const body = { ...BURGER, items: [...BURGER.items, { id: 'fries_wuchuan', qty: 1 }], use_points: true }
  const { amount_cents } = await ask('POST', '/api/orders', { body, key: 'a' })
  expect(await ask('GET', '/api/me')).toMatchObject({ points: 0, opening: { fries: 'used' } })
  const second = await ask('POST', '/api/orders', { body, key: 'b' })
  expect(second.amount_cents).toBeGreaterThan(amount_cents)
  for (const order of ordersOf(world).all) cancelOrder(world, order)
  expect(await ask('GET', '/api/me')).toMatchObject({ points: 20, opening: { fries: 'claimed' } })
})

test('the kitchen begins with the payment and takes the order to its end', async () => {
  ordersOf(world).delayFactor = 0.005
  const { id } = await ask('POST', '/api/orders', { body: BURGER })
  expect((await ask('GET', '/api/board')).orders).toEqual([])
  const path = `/api/orders/${id}/payment-attempts`
  expect(await ask('POST', path, { body: { provider: 'wechat' }, token: 't2' })).toMatchObject({ status: 404 })
  const { attempt } = await ask('POST', path, { body: { provider: 'wechat' }, key: 'pay' })
  expect(attempt).toMatchObject({ status: 'pending', app_payload: { mode: 'sandbox' } })
  expect((await ask('POST', path, { body: { provider: 'wechat' }, key: 'pay' })).attempt.id).toBe(attempt.id)
  const paid = await ask('POST', `${path}/${attempt.id}/sandbox-complete`, { body: { outcome: 'succeeded' } })
  expect(paid.attempt.status).toBe('succeeded')

  const seen = new Set<string>()
  while (!seen.has('done')) {
    const [order] = (await ask('GET', '/api/board')).orders
    seen.add(order.status)
    expect(order).not.toHaveProperty('delivery')
    await new Promise((resolve) => setTimeout(resolve, 3))
  }
  expect([...seen]).toEqual(['placed', 'making', 'ready', 'done'])
})

test('a delivery has a track from its payment on', async () => {
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  const { id } = await ask('POST', '/api/orders', { body: { ...BURGER, fulfillment: 'delivery' } })
  const [order] = ordersOf(world).all
  const track = async () => (await ask('GET', `/api/delivery/${id}`)).track
  expect(await track()).toBeNull()
  payOrder(world, order!)
  expect(await track()).toMatchObject({ stage: 'placed', text: '后厨正在做' })
  moveOrder(world, order!, 'ready')
  expect(await track()).toMatchObject({ stage: 'riding', has_map: true })
})
