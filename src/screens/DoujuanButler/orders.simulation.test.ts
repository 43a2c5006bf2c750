import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { test } from 'vitest'
import type { Http } from '@/platform/contract'
import { createApp } from '../../../server/app'
import { companionOf } from '../../../server/companion/turns'
import { cartOf, linesOf } from '../../../server/ordering/carts'
import { orderRecord, ordersOf } from '../../../server/ordering/orders'
import { loadScreens } from './screens.testing'

// Someone orders by talking, on all three screens, from the real stand-in server, and says again whatever got no answer.
// Between two tries a dish may be tapped on the menu. Requests and replies get lost, come late, break off, or are
// answered by a gateway in the server's place.

const WISHES = 8
const TRIES = 3
/** Longer than everything that can be under way takes. */
const REST_MS = 120_000
const MEAT = { id: 'shouba', words: '来两份手把肉', qty: 2 }
const TEA = { id: 'milk_tea', name: '咸奶茶', price: 8 }
const TROUBLE = 0.35
const FAILED = /联系不上|网络|再[说跟]|没听清|已经过了/

/**
 * Replies of the companion come as a stream, and one may break off between two events. A tap reaches the server: what
 * becomes of a lost one is the basket's matter.
 */
function streamed({ chance, below, trouble, note }: SimulatedPhone, fetch: Http['fetch']): Http['fetch'] {
  return async (url, request) => {
    const { network } = trouble
    if (url.endsWith('/api/cart') && request?.method === 'POST') trouble.network = 0
    const replying = fetch(url, request)
    trouble.network = network
    const reply = await replying
    if (!reply.ok || !url.endsWith('/api/chat-stream')) return reply
    const start = async (pipe: ReadableStreamDefaultController) => {
      const lines = (await reply.text()).match(/.+\n/g) ?? []
      const told = chance(trouble.network) ? below(lines.length) : lines.length
      if (told < lines.length) note(`  breaks off after ${lines.slice(0, told).join('')}`)
      for (const line of lines.slice(0, told)) pipe.enqueue(new TextEncoder().encode(line))
      pipe.close()
    }
    return { ...reply, body: new ReadableStream({ start: (pipe) => void start(pipe) }) }
  }
}

async function load(phone: SimulatedPhone) {
  const { http } = await import('@/platform/http')
  const { getClientId } = await import('@/api/server')
  const { chat, face, butler, ...app } = await loadScreens(phone, streamed(phone, http.fetch))
  const bubbles = () => chat.messages.getSnapshot()
  return {
    ...app,
    getClientId,
    /** Each says a text, and gives what then stands on the screen as its answer. */
    screens: {
      chat: {
        focus: chat.focus,
        async say(text: string) {
          const before = bubbles().length
          await chat.sendChatText(text)
          const answers = bubbles()
            .slice(before)
            .filter(({ from }) => from === 'ai')
          return answers.map((answer) => answer.getSnapshot().text).join('|')
        },
      },
      face: {
        focus: face.focus,
        async say(text: string) {
          await face.sendText(text)
          await phone.wait(5000)
          return face.state.getSnapshot().caption
        },
      },
      butler: {
        focus: butler.focus,
        async say(text: string) {
          await butler.onText(text)
          return butler.voice.getSnapshot().sayText
        },
      },
    },
  }
}

async function play(phone: SimulatedPhone) {
  const { below, pick, chance, note, fault, trouble } = phone
  localStorage.clear()
  const { app: server, world } = await createApp()
  await server.ready()
  const member = { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} }
  world.members.set(member.id, member)
  world.sessions.set('t1', member.id)
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  companionOf(world).pace = 0
  phone.connect(server)
  const app = await phone.start(() => load(phone))
  app.signIn()
  await phone.pass(2000)

  const held = () => linesOf(world, cartOf(world, app.getClientId(), member))
  const orders = () => ordersOf(world).all
  const names = Object.keys(app.screens) as (keyof typeof app.screens)[]
  async function tap() {
    note('taps a tea')
    app.cart.add(TEA)
    // By the time that one speaks again, it has reached the server.
    await phone.pass(4000)
  }

  /** Says it until it is answered. The last try meets no trouble. */
  async function wish(text: string, isAnswer: RegExp) {
    const screen = app.screens[pick(names)]
    const leave = screen.focus()
    for (let triesLeft = TRIES; triesLeft >= 0; triesLeft--) {
      trouble.network = triesLeft ? TROUBLE : 0
      if (!triesLeft) await phone.pass(REST_MS)
      note(`says ${text}`)
      const told = await phone.settled(screen.say(text))
      note(`  is told: ${told}`)
      if (isAnswer.test(told) && !FAILED.test(told)) {
        leave()
        return told
      }
      if (chance(0.3)) await tap()
      await phone.pass(below(pick([1000, 10_000, 60_000])))
    }
    fault(`never answered: ${text}`)
    leave()
    return ''
  }

  let meat = 0
  for (let step = 0; step < WISHES; step++) {
    if (chance(0.2)) await tap()
    else if (chance(0.6)) {
      await wish(MEAT.words, /手把肉/)
      meat += MEAT.qty
    } else if (chance(0.3)) {
      const told = await wish('两分钟后提醒我关火', /提醒你|叫你/)
      const rings = app.planned().some(({ trigger }) => trigger.type === 'date' && Number(trigger.at) > Date.now())
      if (!rings) fault(`told ${told}, and nothing will ring`)
    } else {
      const told = await wish('确认下单', /取餐号 \d+，|已经下了|空着/)
      const [, number] = /取餐号 (\d+)，/.exec(told) ?? []
      if (number && !orders().some(({ pickup_no }) => `${pickup_no}` === number)) fault(`no order ${number} stands`)
      if (held().length) fault(`told ${told}, and the basket still holds ${JSON.stringify(held())}`)
    }
    await phone.pass(below(pick([100, 5000])))
  }
  trouble.network = 0
  await phone.pass(REST_MS)

  const lines = [held(), ...orders().map(({ items }) => items)].flat()
  const made = lines.filter(({ id }) => id === MEAT.id).reduce((sum, { qty }) => sum + qty, 0)
  if (made !== meat) fault(`${made} 手把肉, and ${meat} were asked for`)
  const listed = (basket: readonly { id: string; qty: number }[]) =>
    basket
      .map(({ id, qty }) => `${id} ${qty}`)
      .sort()
      .join()
  const shown = app.cart.getSnapshot().lines
  if (listed(shown) !== listed(held()))
    fault(`the basket shows ${listed(shown)}, and the server holds ${listed(held())}`)
  const followed = app.orderWatch.getSnapshot().orders.map(({ id }) => id)
  for (const order of orders()) {
    if (!followed.includes(String(orderRecord(order).id))) fault(`no bar follows order ${order.pickup_no}`)
  }
  await server.close()
}

test(
  'what is ordered by talking comes once, and every order that stands is told and followed',
  { timeout: 600_000 },
  () => onPhones(60, play),
)
