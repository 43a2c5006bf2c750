import type { FastifyInstance } from 'fastify'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createApp } from '../app'
import { cartOf } from '../ordering/carts'
import { menuOf } from '../ordering/menu'
import type { World } from '../world'
import { companionOf } from './turns'

let app: FastifyInstance
let world: World

beforeEach(async () => {
  const made = await createApp()
  app = made.app
  world = made.world
  companionOf(world).pace = 0
})
afterEach(() => app.close())

const post = (url: string, payload: object) => app.inject({ method: 'POST', url, payload })
const chat = async (text: string, more = {}) => (await post('/api/chat', { sessionId: 'c-1', text, ...more })).json()
const cart = async () => {
  const { items } = (await app.inject('/api/cart?cid=c-1')).json()
  return items.map(({ id, qty }: { id: string; qty: number }) => `${id} ${qty}`).join(' ')
}

test('the companion and the screens share one basket, and a repeated turn adds nothing', async () => {
  await chat('来两份手把肉', { client_msg_id: 'm_1' })
  const again = await chat('来两份手把肉', { client_msg_id: 'm_1' })
  expect(again.reply).toMatch(/^两份手把肉/)
  expect(await cart()).toBe('shouba 2')
  await post('/api/cart', { cid: 'c-1', id: 'milk_tea', qty: 1 })
  expect((await chat('篮子里有什么')).reply).toMatch(/两份手把肉、一份咸奶茶/)
  expect((await chat('清空')).cart).toEqual([])
  expect(await cart()).toBe('')
})

test('it says only what it did', async () => {
  expect(await chat('来五份榴莲饼')).toMatchObject({ reply: '榴莲拉丝饼只剩 4 份了。', cart: [] })
  expect((await chat('不要薯条了')).reply).toBe('篮子里没有草原现切薯条。')
  expect(await chat('确认下单')).toMatchObject({ nav: 'Menu', cart: [] })

  const wake = await chat('每天晚上七点半叫我')
  const set = { kind: 'wake', time: '19:30' }
  expect(wake.actions).toMatchObject([
    { type: 'companion.exec', payload: { tool: 'set_alarm', args: set, result: set } },
  ])
})

test('a meal that was to be packed is not ordered for the restaurant unasked', async () => {
  const restarted = { context: { fulfillment_mode: 'dine_in' } }
  await chat('来两份手把肉，打包')
  await chat('今天有什么推荐', restarted)
  expect((await chat('确认下单', restarted)).reply).toMatch(/^这单还没下。.*在店里吃/)
  expect((await chat('确认下单', restarted)).path).toBe('sign-in')
})

test('a streamed turn tells when the basket changed while it spoke, and fails in words', async () => {
  const stream = async (fields: object) =>
    (await post('/api/chat-stream', { sessionId: 'c-1', ...fields })).body
      .trim()
      .split('\n')
      .map((line) => JSON.parse(line))
  companionOf(world).pace = 0.2
  const speaking = stream({ audio: 'AAAA', format: 'm4a' })
  while (!cartOf(world, 'c-1', null).quantities.size) await new Promise(setImmediate)
  await post('/api/cart', { cid: 'c-1', id: 'milk_tea', qty: 1 })
  const events = await speaking
  expect(events.slice(0, 2)).toEqual([{ type: 'ping' }, { type: 'asr', text: '来一份羊肉焖面，不要放辣' }])
  expect(events[events.length - 1]).toMatchObject({ type: 'end', cart_changed_meanwhile: true })
  expect(events[events.length - 1].final_reply).toMatch(/羊肉焖面 1 份、咸奶茶 1 份/)

  Object.defineProperty(menuOf(world), 'dishes', {
    get: () => {
      throw new Error('menu lost')
    },
  })
  expect((await stream({ text: '来两份手把肉' })).pop()).toMatchObject({ type: 'error' })
})

test('a planned mishap befalls one turn; the older server stays', async () => {
  const lastEvent = async (text: string, more = {}) => {
    const { body } = await post('/api/chat-stream', { sessionId: 'c-1', text, ...more })
    return JSON.parse(body.trim().split('\n').at(-1) ?? '')
  }
  await post('/control/companion', { cut: true })
  expect(await lastEvent('来两份手把肉', { client_msg_id: 'm_1' })).toMatchObject({ type: 'say' })
  expect(await chat('来两份手把肉', { client_msg_id: 'm_1' })).toMatchObject({ cart: [{ qty: 2 }] })

  await post('/control/companion', { claimOnly: true, cartMeanwhile: { id: 'milk_tea', qty: 1 }, older: true })
  expect(await lastEvent('明早七点叫我')).toMatchObject({ actions: [], cart_changed_meanwhile: true })
  const next = await lastEvent('明早七点叫我')
  expect([next.actions.length, next.cart_changed_meanwhile, next.path]).toEqual([1, undefined, undefined])
  expect((await app.inject('/api/ai-health')).json()).toEqual({ ok: true })
})
