import { expect, test } from 'vitest'
import { cart } from '@/services/ordering/cart'
import { companionOf } from '../../../server/companion/turns'
import { openChat } from './chat/chat.testing'

const basket = () => cart.getSnapshot().lines.map(({ id, qty }) => `${id} ${qty}`)

async function quickChat() {
  const app = await openChat()
  const companion = companionOf(app.server.world)
  companion.pace = 0
  return {
    ...app,
    companion,
    /** The server does what is said, and its answer gets lost. */
    async sendInVain(text: string) {
      companion.next.cut = true
      app.wholeReplies.push(new Error('lost'))
      await app.send(text)
    },
  }
}

test('a dish that is asked for again after a lost answer comes once; asked for after an answer, once more', async () => {
  const app = await quickChat()
  await app.send('来一份薯条')
  await app.sendInVain('再来一份薯条')
  await app.sendInVain('再来一份薯条')
  await app.send('再来一份薯条。')
  expect(basket()).toEqual(['fries_wuchuan 2'])
  expect(app.lines().at(-1)).toContain('薯条')
  await app.send('再来一份薯条')
  expect(basket()).toEqual(['fries_wuchuan 3'])
  await app.sendInVain('再来一份薯条')
  await app.send('来杯奶茶')
  await app.send('再来一份薯条')
  expect(basket()).toEqual(['fries_wuchuan 5', 'milk_tea 1'])
})

test('the basket is read as soon as the network is back', async () => {
  const app = await quickChat()
  app.server.meddle(({ path }) => {
    if (path === '/api/cart') throw new TypeError('Network request failed')
  })
  await app.sendInVain('来一份薯条')
  await app.wait(40_000)
  app.server.meddle(() => {})
  await app.wait(6000)
  expect(basket()).toEqual(['fries_wuchuan 1'])
})

test('an order that is said again after a lost answer is told, and stands once', async () => {
  const app = await quickChat()
  await app.send('来两份手把肉')
  await app.sendInVain('确认下单')
  await app.wait(30_000)
  await app.send('确认下单')
  expect(app.last()?.order).toMatchObject({ pickup_no: '101' })
})

test('a question that is asked again later gets an answer of that moment', async () => {
  const app = await quickChat()
  await app.sendInVain('现在几点')
  await app.wait(40_000)
  await app.send('现在几点')
  const ids = app.asked('/api/chat-stream').map(({ client_msg_id }) => client_msg_id)
  expect(new Set(ids).size).toBe(2)
})

test.each([
  ['has done it already', 0],
  ['gets it late', 4000],
])('a dish that was called off does not stay when the server %s', async (_when, delayMs) => {
  const app = await quickChat()
  await app.send('来杯奶茶')
  app.companion.pace = 100
  const plan = { path: '/api/chat-stream', delayMs }
  if (delayMs) await app.server.app.inject({ method: 'POST', url: '/control/reply', payload: plan })
  const meat = app.chat.sendChatText('来两份手把肉')
  await app.wait(500)
  app.companion.pace = 0
  await app.send('算了')
  await app.through(meat)
  await app.send('来一份薯条')
  await app.wait(30_000)
  expect(basket()).toEqual(['milk_tea 1', 'fries_wuchuan 1'])
})
