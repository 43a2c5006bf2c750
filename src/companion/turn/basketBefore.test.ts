import { expect, test, vi } from 'vitest'
import { closeAiConsent, setAiConsent, subscribeAiConsent } from '@/api/consent'
import { http } from '@/platform/http'
import { cart } from '@/services/ordering/cart'
import { orderWatch } from '@/services/ordering/orderWatch'
import { companionOf } from '../../../server/companion/turns'
import { hearingOf } from '../../../server/hearing'
import { openChat } from './chat/chat.testing'

const basket = () => cart.getSnapshot().lines.map(({ id, qty }) => `${id} ${qty}`)

async function quickChat() {
  const app = await openChat()
  const companion = companionOf(app.server.world)
  companion.pace = 0
  /** While it loses answers, or a gateway answers, the server does all that is said. */
  const network = { losesAnswers: false, gateway: false }
  const reach = vi.mocked(http.fetch).getMockImplementation()!
  vi.mocked(http.fetch).mockImplementation(async (url, request) => {
    const reply = await reach(url, request)
    if (network.losesAnswers && url.includes('chat')) throw new TypeError('Network request failed')
    return network.gateway && url.includes('chat') ? new Response('', { status: 502 }) : reply
  })
  return {
    ...app,
    companion,
    network,
    /** The server does what is said, and its answer gets lost. */
    async sendInVain(text: string) {
      companion.next.cut = true
      app.wholeReplies.push(new Error('lost'))
      await app.send(text)
    },
    /** Says it into a call. */
    async say(text: string) {
      hearingOf(app.server.world).text = text
      await app.through(app.chat.sendRecording(async () => 'NWtn'))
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

test('an order whose answer got lost is followed, also when nobody says it again', async () => {
  const app = await quickChat()
  await app.send('来两份手把肉')
  await app.sendInVain('确认下单')
  await app.wait(1000)
  expect(orderWatch.getSnapshot().active).toMatchObject({ pickup_no: '101' })
})

test('a gateway’s 502 tells nothing: what the server did is not done again, and an order is followed', async () => {
  const app = await quickChat()
  const sendInVain = async (text: string) => {
    app.network.gateway = true
    await app.send(text)
    app.network.gateway = false
  }
  await sendInVain('来两份手把肉')
  await app.send('来两份手把肉')
  expect(basket()).toEqual(['shouba 2'])
  await sendInVain('确认下单')
  await app.wait(25_000)
  expect(orderWatch.getSnapshot().active).toMatchObject({ pickup_no: '101' })
})

const TEA = { id: 'milk_tea', name: '咸奶茶', price: 8 }

test('who taps in a dish after a lost answer means the same dishes, but another order', async () => {
  const app = await quickChat()
  await app.sendInVain('来两份手把肉')
  cart.add(TEA)
  await app.send('来两份手把肉')
  expect(basket()).toEqual(['shouba 2', 'milk_tea 1'])

  await app.sendInVain('好了，下单吧')
  await app.wait(1000)
  cart.add(TEA)
  await app.send('好了，下单吧')
  expect([app.last()?.order, basket()]).toMatchObject([{ pickup_no: '102' }, []])
  expect(orderWatch.getSnapshot().orders).toMatchObject([{ pickup_no: '101' }, { pickup_no: '102' }])
})

test('an order that is found for someone who has left is not shown to the next', async () => {
  const app = await quickChat()
  await app.send('来两份手把肉')
  app.network.losesAnswers = true
  await app.send('确认下单')
  app.network.losesAnswers = false
  const held = new Promise<void>((resolve) => setTimeout(resolve, 30_000))
  app.server.meddle(({ path }) => (path === '/api/chat' ? held : undefined))
  await app.wait(22_000)
  await app.signIn()
  await app.wait(20_000)
  expect(orderWatch.getSnapshot().orders).toEqual([])
})

test.each(['两分钟后提醒我关火', '锅里煮着面，过两分钟叫我一声'])(
  '%s: said again, it counts from then, whatever was tapped in between',
  async (text) => {
    const app = await quickChat()
    await app.sendInVain(text)
    cart.add(TEA)
    for (let minutes = 0; minutes < 3; minutes += 0.5) await app.wait(30_000)
    await app.send(text)
    expect(app.tray.planned).toHaveLength(1)
    expect(app.last()?.text).toMatch(/今天 10:0[56] 提醒你/)
  },
)

test('现在几点 gets an answer of the moment at which it is asked', async () => {
  const app = await quickChat()
  for (let time = 0; time < 3; time++) {
    await app.sendInVain('现在几点')
    cart.add(TEA)
  }
  const ids = app.asked('/api/chat-stream').map(({ client_msg_id }) => client_msg_id)
  expect(new Set(ids).size).toBe(3)
})

test('a question that is asked again later gets an answer of that moment', async () => {
  const app = await quickChat()
  await app.sendInVain('附近哪里能停车')
  await app.wait(40_000)
  await app.send('附近哪里能停车')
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
  cart.add({ id: 'milk_tea', name: '咸奶茶', price: 8 })
  app.companion.pace = 0
  await app.send('算了')
  await app.through(meat)
  await app.send('来一份薯条')
  await app.wait(30_000)
  expect(basket()).toEqual(['milk_tea 2', 'fries_wuchuan 1'])
})

test('a dish whose answer got lost can be called off without a network, too', async () => {
  const app = await quickChat()
  app.network.losesAnswers = true
  await app.send('来两份手把肉')
  await app.send('算了')
  app.network.losesAnswers = false
  await app.send('来一份薯条')
  expect(basket()).toEqual(['fries_wuchuan 1'])
})

test('who has refused the AI is asked for it by nothing but their own words', async () => {
  const app = await quickChat()
  await setAiConsent(false)
  for (const text of ['确认下单', '来两份手把肉', '算了']) await app.send(text)
  closeAiConsent()
  await app.wait(30_000)
  let isAsked = true
  subscribeAiConsent(({ asking }) => {
    isAsked = asking
  })()
  expect(isAsked).toBe(false)
})

test('in a call, too, nothing comes twice, and nothing stays that was called off', async () => {
  const app = await quickChat()
  app.network.losesAnswers = true
  await app.say('来两份手把肉')
  app.network.losesAnswers = false
  await app.say('来两份手把肉')
  expect(basket()).toEqual(['shouba 2'])

  const hangs = app.script()
  void app.chat.sendRecording(async () => 'NWtn')
  await app.until(() => hangs.asked)
  await app.say('算了')
  await app.say('来杯奶茶')
  expect(basket()).toEqual(['shouba 2', 'milk_tea 1'])
})
