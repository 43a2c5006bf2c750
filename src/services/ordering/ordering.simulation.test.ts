import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { test } from 'vitest'
import type { OrderRecord } from '@/api/orders'
import { createApp } from '../../../server/app'
import { cartOf, linesOf, setQty } from '../../../server/ordering/carts'
import { menuOf } from '../../../server/ordering/menu'
import { findByKey, ordersOf, payOrder, priceOf } from '../../../server/ordering/orders'
import { qtyOf } from './cartItems'
import type { CheckoutEffects } from './checkout/effects'
import type { CartOrderFlow } from './checkout/orderFlow'
import { TAKEN_AWAY } from './checkout/snapshot.testing'
import { watchBasket, watchOrders } from './simulation.testing'

// The real cart and order flow against the stand-in server, in the hands of someone who taps quickly, walks
// in and out of the cart screen and kills the app, on a network and a storage that fail now and then.

const TOKEN = 't1'
/** Longer than everything that can be under way takes. */
const REST_MS = 10 * 60_000

const load = async () => ({
  ...(await import('@/api/server')),
  ...(await import('@/api/orders')),
  ...(await import('./cart')),
  ...(await import('./checkout/orderFlow')),
  ...(await import('./checkout/pendingOrders')),
})

async function openRestaurant() {
  const { app: server, world } = await createApp()
  await server.ready()
  const member = { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} }
  world.members.set(member.id, member)
  world.sessions.set(TOKEN, member.id)
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  const dishes = menuOf(world).dishes.filter(({ id }) => id === 'milk_tea' || id === 'bone_marrow')
  return { server, world, member, dishes, orderOf: (key: string) => findByKey(world, member, key) }
}

async function visitRestaurant(phone: SimulatedPhone) {
  const { chance, below, pick, note } = phone
  const { server, world, member, dishes, orderOf } = await openRestaurant()
  const basket = watchBasket(phone)
  const orders = watchOrders(phone, orderOf)
  phone.connect(server, (request) => {
    if (request.path.startsWith('/api/cart')) basket.sent(request)
    if (request.path === '/api/orders') orders.sent(request)
  })

  let app = await phone.start(load)
  let user = chance(0.7) ? member : null
  /** The cart screens on the stack, the topmost last. */
  let screens: CartOrderFlow[] = []
  let reading: Promise<unknown> = Promise.resolve()
  /** Until they are loaded again, the screen's sums are not the server's. */
  let staleSums = chance(0.3)
  let lastFound: OrderRecord = {}
  let noteText = ''

  const lines = () => app.cart.getSnapshot().lines
  const kept = () => cartOf(world, app.getClientId(), user)
  function payable() {
    const priced = lines().map((line) => ({ ...line, price: line.price ?? 0 }))
    return priceOf(world, member, priced, 'takeout', false).cents / 100 + Number(staleSums)
  }

  /** What the cart screen hands its flow. */
  const effects = (): CheckoutEffects => ({
    records: app.pendingOrders,
    user: () => user,
    token: () => app.getToken() ?? '',
    checkout: () => ({ ...TAKEN_AWAY, noteText, lines: lines(), payable: payable() }),
    loadWaysToPay: async () => {},
    savedOpts: () => null,
    cart: {
      lines,
      touchedAt: app.cart.touchedAt,
      clear() {
        for (const { id } of dishes) basket.tapped(id, 0)
        app.cart.clear()
      },
      loaded: () => reading,
    },
    createOrder: app.createOrder,
    async fetchOrderByKey(key) {
      // As when it costs nothing, or was paid from the list of orders.
      const made = orderOf(key)
      if (made && chance(0.5)) payOrder(world, made)
      const reply = await app.fetchOrderByKey(key)
      if (reply.order) lastFound = reply.order
      else orders.notFound(key)
      return reply
    },
    follow() {},
    async ask({ title }) {
      note(`told: ${title}`)
      if (title === '上一单其实下成了') orders.shown(lastFound)
      await phone.wait(below(3000))
      return chance(0.8) ? 1 : 0
    },
    showPartySize() {},
    openDelivery() {},
    openRegister() {},
    openPickup() {},
    landOnPickup(order) {
      note(`pickup screen: ${order.pickup_no}`)
      orders.shown(order)
      leave()
    },
    reloadOpening() {
      staleSums = false
      void app.cart.hydrate()
    },
  })

  function followUser() {
    basket.changedElsewhere()
    basket.readAsked()
    void app.setToken(user && TOKEN).catch(() => {})
    app.cart.follow(user)
  }

  function launched() {
    app.cart.subscribe(() => basket.holdsTaps('on the phone', lines()))
    screens = []
    followUser()
  }

  async function restart() {
    basket.killed()
    orders.killed()
    app = await phone.start(load)
    launched()
    if (chance(0.7)) enter()
  }

  function signInOrOut() {
    user = user ? null : member
    // What is still on its way under an ended sign-in is nobody's.
    if (user) world.sessions.set(TOKEN, user.id)
    else world.sessions.delete(TOKEN)
    followUser()
    screens.at(-1)?.blur()
    screens.at(-1)?.focus()
  }

  function showTopmost() {
    if (!screens.length) return
    basket.readAsked()
    reading = app.cart.hydrate()
    screens.at(-1)?.focus()
  }

  function enter() {
    screens.at(-1)?.blur()
    screens.push(app.createCartOrderFlow(effects()))
    showTopmost()
  }

  function leave() {
    screens.pop()?.blur()
    showTopmost()
  }

  // One of a dish or none, so that the same basket comes up again and again.
  function tap() {
    const dish = pick(dishes)
    const has = qtyOf(lines(), dish.id) > 0
    basket.tapped(dish.id, has ? 0 : 1)
    if (has) app.cart.setQty(dish.id, 0)
    else app.cart.add(dish)
  }

  /** The note is locked while an order is sent. */
  function writeNote() {
    if (!screens.at(-1)?.getSnapshot().busy) noteText = noteText ? '' : '少辣'
  }

  function press() {
    if (!lines().length) tap()
    const flow = screens.at(-1)
    if (!flow) return enter()
    const { busy, ready } = flow.getSnapshot()
    if (ready && !busy && user) orders.pressed(lines(), noteText)
    void flow.submit()
  }

  function orderByTalking() {
    basket.changedElsewhere()
    setQty(world, kept(), pick(dishes).id, below(2))
  }

  async function rest() {
    await phone.pass(REST_MS)
    basket.atRest(lines(), linesOf(world, kept()))
  }

  const steps = pick([
    // Some guests keep changing their mind.
    [tap, tap, tap, press, press, press, enter, enter, leave, leave, restart, signInOrOut, orderByTalking, rest, rest],
    // Some want their meal, and have no patience.
    [tap, writeNote, press, press, press, press, press, enter, leave, restart, restart],
    // Some order one meal after another.
    [tap, press, press, rest],
  ])
  launched()
  Object.assign(phone.trouble, { network: pick([0.1, 0.3, 0.5]), storage: pick([0, 0, 0.1]) })
  for (let turn = 0; turn < 60; turn++) {
    const step = !user && chance(0.2) ? signInOrOut : pick(steps)
    note(step.name)
    await step()
    await phone.pass(below(pick([50, 1000, 5000, 20_000])))
    orders.look()
  }

  // All is well again: whatever happened, the last order is shown and the next can be made.
  Object.assign(phone.trouble, { network: 0, storage: 0 })
  if (!user) signInOrOut()
  await rest()
  enter()
  await rest()
  orders.atRest()
  const before = ordersOf(world).all.length
  for (let tries = 0; ordersOf(world).all.length === before; tries++) {
    if (tries === 20) throw new Error('nothing can be ordered any more')
    press()
    await rest()
  }
  await server.close()
}

test('no tap is undone, no order doubled or lost, and nothing stays stuck', { timeout: 600_000 }, () =>
  onPhones(40, visitRestaurant),
)
