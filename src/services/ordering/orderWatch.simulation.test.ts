/*
 * Plays random turns of guest, kitchen and network against the server app and the client's own
 * modules, and reports a fault when a rule about ringing, paying or the shown order is broken.
 * visitRestaurant builds one server, start loads the client anew, and each turn runs one step,
 * lets simulated time pass and sends the board to the open feeds. Two ledgers carry the checks:
 * ring fills called, look fills awaited, and rest compares them with the server's orders once
 * replies have had time to arrive.
 */
import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { test } from 'vitest'
import type { OrderRecord } from '@/api/orders'
import type { Socket } from '@/platform/contract'
import type { AudioPlayer } from '@/platform/sound/contract'
import { createApp } from '../../../server/app'
import { moveOrder, type Order, orderRecord, ordersOf, payOrder, placeOrder } from '../../../server/ordering/orders'
import { showOnBoard } from '../../../server/routes/feeds'

// Someone has two or three orders at once, turns back from payments, opens old links, signs out and kills the
// app, while replies are lost, the feed breaks off and the board forgets orders for a while.

const TOKEN = 't1'
const MEMBER = { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} }
/** Longer than everything that can be under way takes. */
const REST_MS = 3 * 60_000
/**
 * Counts only orders that are neither done nor cancelled, so a visit may place more than this in
 * total.
 */
const MOST_OPEN = 3

/**
 * The imports sit in a function because orderWatch is created when its module is evaluated, and
 * start needs to decide when that happens. Merged into one object, they also serve as the api that
 * payOrderOnline takes.
 */
const load = async () => ({
  ...(await import('@/api/server')),
  ...(await import('@/api/orders')),
  ...(await import('./orderWatch')),
  ...(await import('./payment')),
  ...(await import('./trackedOrder')),
  ...(await import('@/platform/haptics')),
  ...(await import('@/platform/notifications')),
  ...(await import('@/platform/sockets')),
  ...(await import('@/platform/sound/audio')),
})

async function visitRestaurant(phone: SimulatedPhone) {
  const { below, chance, fault, note, pick } = phone
  const { app: server, world } = await createApp()
  world.members.set(MEMBER.id, MEMBER)
  world.sessions.set(TOKEN, MEMBER.id)
  const orders = ordersOf(world)
  // Here cook and fetchMeal move the orders on, so that the moves fall on random turns.
  orders.delayFactor = Number.POSITIVE_INFINITY
  phone.connect(server)

  let app: Awaited<ReturnType<typeof load>>
  let signedIn = true
  let feeds: Socket[] = []
  /** Called since the app was started. */
  let called: string[] = []
  /** Shown to the user who is signed in since the app was started, and not fetched. */
  let awaited = new Set<Order>()
  const links: OrderRecord[] = []

  const isPaid = (order: Order) => order.payment_status === 'paid'
  const isOpen = ({ status }: Order) => status !== 'done' && status !== 'cancelled'
  const open = () => orders.all.filter(isOpen)
  const board = async (): Promise<object[]> => (await server.inject('/api/board')).json().orders

  // The sockets handed to the app have no server behind them, so what they say about the board
  // comes from here. A socket without a handler yet is passed over.
  async function tellFeeds() {
    const data = JSON.stringify({ type: 'board', orders: await board() })
    for (const feed of feeds) feed.onmessage?.({ data } as never)
  }

  function ring(title: string) {
    // The spaces around the number matter: without them 40 would also be found in 📢 401 号.
    const order = orders.all.find(({ pickup_no }) => title.includes(` ${pickup_no} `))
    note(`rings: ${title}`)
    if (!order || !isPaid(order)) return fault('an order rings that nobody has paid')
    if (called.includes(order.id)) fault('an order rings twice')
    if (!signedIn) fault('an order rings for somebody else')
    called.push(order.id)
  }

  // Stands for killing and reopening the app. The watch stores only the order it shows, so after a
  // restart no call is owed for the others until they are looked at again, and an order may ring
  // once more.
  async function start() {
    feeds = []
    called = []
    awaited = new Set()
    app = await phone.start(load)
    const player = { play() {}, pause() {}, remove() {}, onStatus: () => () => {} } as unknown as AudioPlayer
    app.audio.createPlayer = () => player
    app.haptics.vibrate = () => {}
    Object.assign(app.notifications, {
      ensureChannel: async () => {},
      permission: async () => ({ granted: true }),
      schedule: async ({ title }: { title: string }) => ring(title),
    })
    // A closed socket leaves the list, because the watch swaps its connection for a fresh one with
    // each new order and the old one must hear nothing more.
    app.sockets.open = () => {
      const socket = {
        close() {
          feeds = feeds.filter((feed) => feed !== socket)
        },
      } as Socket
      feeds.push(socket)
      return socket
    }
    void app.setToken(TOKEN).catch(() => {})
    app.orderWatch.setUser(signedIn ? MEMBER : null)
  }

  /** As the pickup screen does: what the watch knows of an order is newer than the link to it. */
  function look(given: OrderRecord) {
    const order = orders.all.find(({ id }) => id === given.id)
    if (!signedIn || !order) return
    const known = app.orderWatch.recall(given.id)
    app.orderWatch.offer(known ? app.mergeTrackedOrder(given, known.order) : given)
    // Keeps the server's own object, which changes as the order moves, so rest can compare by
    // identity. A finished order is owed no call.
    if (isOpen(order)) awaited.add(order)
  }

  function order() {
    if (!signedIn || open().length >= MOST_OPEN) return
    const payment_method = pick(['alipay', 'alipay', 'douyin'])
    const made = placeOrder(world, MEMBER, '', { items: [{ id: 'milk_tea', qty: 1 }], payment_method })
    if (payment_method === 'douyin') payOrder(world, made)
    // A copy made at this moment: opened later, the link still shows the order as it was when
    // placed, however far the kitchen has got.
    links.push(orderRecord({ ...made }))
    if (chance(0.5)) app.orderWatch.watch(orderRecord({ ...made }))
    look(orderRecord({ ...made }))
  }

  async function pay() {
    const unpaid = open().filter((each) => !isPaid(each))
    if (!unpaid.length || !signedIn) return
    // Taken before the wait, because start may replace app while the payment is under way. The
    // result then goes to the watch that began it.
    const { orderWatch, payOrderOnline } = app
    const chosen = orderRecord(pick(unpaid))
    const turnsBack = async () => {
      throw new Error('turned back')
    }
    const api = chance(0.5) ? app : { ...app, completeSandboxOrderPayment: turnsBack }
    const { paid } = await payOrderOnline(chosen, 'alipay', api).catch(() => ({ paid: false }))
    // Asked again, since signInOrOut may have run during the payment.
    if (paid && signedIn)
      orderWatch.watch({ ...(orderWatch.recall(chosen.id)?.order ?? chosen), payment_status: 'paid' })
  }

  function paymentFails() {
    for (const { attempts } of open()) for (const one of attempts) if (one.status === 'pending') one.status = 'failed'
  }

  function cook() {
    const begun = open().filter((each) => isPaid(each) && each.status !== 'ready')
    if (!begun.length) return
    const next = pick(begun)
    note(`${next.pickup_no} goes on from ${next.status}`)
    moveOrder(world, next, next.status === 'placed' ? 'making' : 'ready')
  }

  function fetchMeal() {
    // Only a called meal is fetched. One that was missed stays ready, so that rest can still find
    // it.
    const ready = open().filter(({ id, status }) => status === 'ready' && called.includes(id))
    if (!ready.length) return
    const meal = pick(ready)
    note(`${meal.pickup_no} is fetched`)
    if (chance(0.5)) app.orderWatch.dismiss(meal.id)
    moveOrder(world, meal, 'done')
    awaited.delete(meal)
  }

  async function boardForgets() {
    // Read before the pause: put back after a move, it would show that order in its earlier
    // status.
    const all = await board()
    const kept = all.filter(() => chance(0.5))
    showOnBoard(world, kept)
    await tellFeeds()
    await phone.pass(below(20_000))
    // Unless the kitchen has moved an order meanwhile, which shows them all.
    if ((await board()).length === kept.length) showOnBoard(world, all)
  }

  function feedBreaks() {
    // splice empties the list first, so a socket that a handler opens in answer is not closed in
    // the same round.
    for (const feed of feeds.splice(0)) feed.onclose?.()
  }

  function signInOrOut() {
    // A change of user makes the watch forget what it followed, hence the empty awaited. called
    // stays, so an order that rang before signing out must not ring again after signing in.
    signedIn = !signedIn
    awaited = new Set()
    app.orderWatch.setUser(signedIn ? MEMBER : null)
  }

  const openLink = () => void (links.length && look(pick(links)))

  async function rest() {
    const { network } = phone.trouble
    phone.trouble.network = 0
    // The first pause lets lost replies and retries come to an end, the second lets the calls that
    // the fresh board sets off be finished.
    await phone.pass(REST_MS)
    await tellFeeds()
    await phone.pass(REST_MS)
    const { active } = app.orderWatch.getSnapshot()
    const cooked = open().filter(isPaid)
    const expected = cooked.filter((each) => awaited.has(each))
    const missed = expected.filter(({ id, status }) => status === 'ready' && !called.includes(id))
    if (missed.length) fault('a ready meal is not called')
    // Any paid, unfinished order will do. An unpaid one or none will not, as it ranks below the
    // cooked ones.
    if (expected.length && !cooked.some(({ id }) => id === active?.id)) fault('the bar shows no order that is cooked')
    if (!signedIn && active) fault("the bar shows somebody else's order")
    phone.trouble.network = network
  }

  await start()
  // Set after the first start, so that one runs before these rates apply. They hold for the whole
  // visit, except that rest turns network trouble off for a while.
  Object.assign(phone.trouble, { network: pick([0, 0.2, 0.5]), storage: pick([0, 0, 0.1]) })
  // A step listed several times is picked more often.
  const steps = [order, order, pay, pay, pay, cook, cook, cook, fetchMeal, paymentFails, boardForgets, feedBreaks]
  for (let turn = 0; turn < 60; turn++) {
    const step = pick([...steps, openLink, signInOrOut, start, rest])
    note(step.name)
    const done = step()
    // A payment is left running, so that restarts, sign-outs and further payments can fall into
    // the middle of it.
    if (step !== pay) await done
    await phone.pass(below(pick([50, 1000, 10_000])))
    await tellFeeds()
    // Two pending attempts on one order would let the guest pay both.
    const payable = ({ attempts }: Order) => attempts.filter(({ status }) => status === 'pending').length
    if (open().some((each) => payable(each) > 1)) fault('an order can be paid twice')
  }
  if (!signedIn) signInOrOut()
  await rest()
  await server.close()
}

test('each of several orders is called once and paid once', { timeout: 600_000 }, () => onPhones(40, visitRestaurant))
