import { standIn } from '@testing/standIn'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setToken } from '@/api/server'
import type { NotificationContent, Socket } from '@/platform/contract'
import { haptics } from '@/platform/haptics'
import { notifications } from '@/platform/notifications'
import { sockets } from '@/platform/sockets'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer } from '@/platform/sound/contract'
import { moveOrder, type NewOrder, type Order, ordersOf, payOrder, placeOrder } from '../../../server/ordering/orders'
import { showOnBoard } from '../../../server/routes/feeds'
import { createOrderWatch } from './orderWatch'
import { alertReady } from './readyAlert'
import { normalizeTrackedOrder } from './trackedOrder'

const MEMBER = { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} }
/**
 * The watch's storage key joined to the identity of member 1. It has to match keyOf, because the
 * tests read and write the record directly.
 */
const KEY = 'lanhe_active_order:u:1'

let server: Awaited<ReturnType<typeof standIn>>
let vibrated: ReturnType<typeof vi.spyOn>
/**
 * One entry for each player made. For a meal at the counter that is the chime and then the spoken
 * number, for a delivery the chime alone.
 */
const played: string[] = []
const notified: string[] = []

/**
 * Unpaid unless the caller pays it. The returned order is the server's own object, so a pickup_no
 * set on it also reaches the board.
 */
function placed(more: Partial<NewOrder> = {}): Order {
  const wanted = { items: [{ id: 'burger_naipi', qty: 1 }], payment_method: 'alipay', ...more }
  return placeOrder(server.world, MEMBER, '', wanted)
}

beforeEach(async () => {
  server = await standIn()
  server.world.members.set('1', MEMBER)
  ordersOf(server.world).delayFactor = Number.POSITIVE_INFINITY
  played.length = 0
  notified.length = 0
  vibrated = vi.spyOn(haptics, 'vibrate').mockReturnValue()
  vi.spyOn(notifications, 'requestPermission').mockResolvedValue({ granted: true, canAskAgain: true })
  vi.spyOn(notifications, 'schedule').mockImplementation(async ({ title }: NotificationContent) => {
    notified.push(title)
    return 'n'
  })
  vi.spyOn(audio, 'createPlayer').mockImplementation((source) => {
    // The spoken text is part of the source in encoded form; decoded, it can be searched for the
    // pickup number.
    played.push(decodeURIComponent(String(source)))
    // A line that never ended would hold up the next meal's, in the next test too.
    const onStatus = (tell: (status: object) => void) => queueMicrotask(() => tell({ finished: true }))
    return { play: () => {}, pause: () => {}, remove: () => {}, onStatus } as unknown as AudioPlayer
  })
  await setToken(null)
})
afterEach(() => server.stop())

test('follows an order from the payment to the counter, calls it once, and lets it go', async () => {
  const before = placed()
  payOrder(server.world, before)
  // Makes the second order clearly the later one, so that the first is ahead of it in the kitchen.
  vi.setSystemTime(Date.now() + 1000)
  const order = placed()
  const orderWatch = createOrderWatch()
  const active = () => orderWatch.getSnapshot().active
  orderWatch.setUser(MEMBER)
  orderWatch.watch(order)
  expect(orderWatch.getSnapshot()).toMatchObject({ ahead: null, etaMin: null })

  payOrder(server.world, order)
  await server.until(() => orderWatch.getSnapshot().ahead === 1)
  expect(orderWatch.getSnapshot().etaMin).toBe(7)
  // The method and the amount have to survive the merge with the board's entry, which brings the
  // news of the payment.
  expect(active()).toMatchObject({ payment_status: 'paid', payment_method: 'alipay', amount_cents: order.amount_cents })

  moveOrder(server.world, order, 'ready')
  moveOrder(server.world, before, 'done')
  await server.until(() => played.length === 2)
  // A second alert for the same order, as another board message would cause. The single
  // notification and vibration below show that it is dropped.
  alertReady(normalizeTrackedOrder(order))
  expect(notified).toEqual([`📢 ${order.pickup_no} 号，你的餐好了`])
  expect(played[1]).toContain(`取餐号 ${order.pickup_no}，你的餐好了，取餐口见`)
  expect(vibrated).toHaveBeenCalledTimes(1)

  moveOrder(server.world, order, 'done')
  await server.until(() => active()?.status === 'done')
  const doneAt = Date.now()
  await server.until(() => !active())
  // The watch keeps a finished order for 8000 ms. doneAt is read only once the test has noticed
  // the end, so the measured time may be a little shorter.
  expect(Date.now() - doneAt).toBeGreaterThan(7000)
  expect(localStorage.getItem(KEY)).toBeNull()
})

// No board has been heard yet, so nothing ranks above 2. A paid, cooked or free old order has 2
// and stays, as a new one would have to rank higher. An unpaid old one has 1 and gives way even to
// an equal.
test.each([
  ['unpaid', {}, 'new'],
  ['paid', { payment_status: 'paid' }, 'old'],
  ['being cooked', { status: 'making' }, 'old'],
  ['free', { payment_method: 'pay_at_store' }, 'old'],
])('with an order followed that is %s, a new one is offered', (_case, old, followed) => {
  // Without a user there is no identity, so nothing is written to storage here.
  const orderWatch = createOrderWatch()
  orderWatch.watch({ id: 'old', payment_method: 'alipay', ...old })
  orderWatch.offer({ id: 'new' })
  expect(orderWatch.getSnapshot().active?.id).toBe(followed)
  orderWatch.dismiss()
})

test('of several orders each is called once, and the bar goes on to the next', async () => {
  const [first, second, unpaid] = [placed(), placed(), placed()]
  Object.assign(first, { pickup_no: '401' })
  Object.assign(second, { pickup_no: '402' })
  const orderWatch = createOrderWatch()
  const shown = () => orderWatch.getSnapshot().active?.id
  orderWatch.setUser(MEMBER)
  for (const order of [first, second]) {
    orderWatch.offer(order)
    payOrder(server.world, order)
  }
  orderWatch.watch(unpaid)
  await server.until(() => orderWatch.getSnapshot().ahead === 0)
  // Both paid orders now rank 3 and the unpaid one, shown until then, ranks 1. Of two equals the
  // one followed first wins.
  expect(shown()).toBe(first.id)

  // The later order is ready first, and both still have to be called, whichever of them the bar
  // shows.
  moveOrder(server.world, second, 'ready')
  moveOrder(server.world, first, 'ready')
  await server.until(() => notified.length === 2)
  orderWatch.dismiss(first.id)
  expect(shown()).toBe(second.id)
  moveOrder(server.world, second, 'done')
  // A finished order ranks 0, below the unpaid one at 1, so the bar moves on at once and does not
  // wait for the eight seconds.
  await server.until(() => shown() === unpaid.id)
  // Leaves time for a surplus notification to show up before the count.
  await aSecond()
  expect(notified).toHaveLength(2)
  orderWatch.dismiss()
})

test('a connection that died in silence does not keep the next meal from being called', async () => {
  // Only the first connection is mute. Following the second order makes askBoard close it and open
  // another, over which both meals are heard of.
  vi.spyOn(sockets, 'open').mockReturnValueOnce({ close() {} } as Socket)
  const orderWatch = createOrderWatch()
  orderWatch.setUser(MEMBER)
  for (const pickup_no of ['501', '502']) {
    const order = Object.assign(placed(), { pickup_no })
    orderWatch.watch(order)
    payOrder(server.world, order)
    await aSecond()
    moveOrder(server.world, order, 'ready')
  }
  await server.until(() => notified.length === 2)
  orderWatch.dismiss()
})

/** Someone follows this order, and it is ready. */
async function called(order: Order) {
  const orderWatch = createOrderWatch()
  orderWatch.setUser(MEMBER)
  orderWatch.watch(order)
  payOrder(server.world, order)
  moveOrder(server.world, order, 'ready')
  // Returns at the first sound, while the call by number is still to come, so a test can sign out
  // or fetch the meal in between.
  await server.until(() => played.length > 0)
  return orderWatch
}

/**
 * For showing that something does not happen: it waits until the clock has gone on by more than a
 * second.
 */
const aSecond = () => {
  const end = Date.now() + 1000
  return server.until(() => Date.now() > end)
}

test('an order that is brought vibrates and chimes, without a call to the counter', async () => {
  const orderWatch = await called(placed({ source: 'delivery', fulfillment: 'delivery' }))
  await aSecond()
  expect([played.length, notified.length]).toEqual([1, 0])
  orderWatch.dismiss()
})

test('whoever signs out within the call is not called by number', async () => {
  const order = placed()
  order.pickup_no = '303'
  const orderWatch = await called(order)
  // Signing out empties the followed orders, so the isReady check given to alertReady fails before
  // the number is spoken.
  orderWatch.setUser(null)
  await aSecond()
  expect(played).toHaveLength(1)
  expect(orderWatch.getSnapshot().active).toBeNull()
})

test('a meal that is fetched within the call is not called by number', async () => {
  const order = placed()
  order.pickup_no = '304'
  const orderWatch = await called(order)
  // The order stays followed for a while after its end, but its status is no longer ready, and
  // that is what stops the spoken call.
  moveOrder(server.world, order, 'done')
  await aSecond()
  expect(played).toHaveLength(1)
  orderWatch.dismiss()
})

test('an order whose end was not heard does not stay for ever', async () => {
  const orderWatch = createOrderWatch()
  orderWatch.setUser(MEMBER)
  orderWatch.watch({ id: 'o1', pickup_no: '7', status: 'ready', created_at: Date.now() })
  showOnBoard(server.world, [])
  await aSecond()
  expect(orderWatch.getSnapshot().active?.id).toBe('o1')
  // Passing time alone removes nothing. Age is looked at when a board without the order arrives,
  // so the empty board is shown once more.
  vi.setSystemTime(Date.now() + 3 * 3_600_000)
  showOnBoard(server.world, [])
  await server.until(() => !orderWatch.getSnapshot().active)
})

// The limit is three hours: 179 minutes are still recent enough to restore, 180 are not.
test.each([
  ['is followed again', 2 * 60 + 59, true],
  ['is forgotten', 3 * 60, false],
])('after a restart an order %s when it is %i minutes old', async (_case, minutes, kept) => {
  const created_at = new Date(Date.now() - minutes * 60_000).toISOString()
  localStorage.setItem(KEY, JSON.stringify({ id: 'o1', pickup_no: '7', created_at }))
  const orderWatch = createOrderWatch()
  orderWatch.setUser(MEMBER)
  await orderWatch.restored()
  expect(orderWatch.getSnapshot().active?.id).toBe(kept ? 'o1' : undefined)
  // After restoring, the watch saves what it shows. If the stored order was too old that is null,
  // which removes the record. Writes are queued, hence the wait.
  await server.until(() => (localStorage.getItem(KEY) !== null) === kept)
  orderWatch.setUser(null)
})

test.each([
  ['40 minutes', 40, 'unpaid'],
  ['26 hours', 26 * 60, 'paid'],
])('with a clock that is %s ahead an order stays, also after a restart', async (_ahead, minutes, payment_status) => {
  const created_at = new Date(Date.now() - minutes * 60_000).toISOString()
  const order = { id: 'o1', pickup_no: '7', created_at, payment_method: 'wechat', payment_status }
  // The second round has only the record left by the first, which setUser(null) does not delete. A
  // new order gets followed_at from the phone's own clock, while created_at seems 40 minutes or 26
  // hours old.
  for (const isNew of [true, false]) {
    const orderWatch = createOrderWatch()
    orderWatch.setUser(MEMBER)
    await orderWatch.restored()
    if (isNew) orderWatch.watch(order)
    showOnBoard(server.world, [])
    await aSecond()
    expect(orderWatch.getSnapshot().active?.id).toBe('o1')
    orderWatch.setUser(null)
  }
})

// The limit for an unpaid order lies between 29 and 31 minutes; a paid one of the same age is
// kept.
test.each([
  ['lets go of an order that nobody has paid for 31 minutes', 31, {}, false],
  ['keeps one that waits for 29 minutes', 29, {}, true],
  ['keeps one that is paid', 31, { payment_status: 'paid' }, true],
])('after a restart a board without the order %s', async (_case, minutes, payment, kept) => {
  const created_at = new Date(Date.now() - minutes * 60_000).toISOString()
  localStorage.setItem(
    KEY,
    JSON.stringify({ id: 'o1', pickup_no: '7', created_at, payment_method: 'wechat', ...payment }),
  )
  const feed = { close() {} } as Socket
  vi.spyOn(sockets, 'open').mockReturnValue(feed)
  // With requests failing and the feed mute, the only board the watch hears is the one handed to
  // feed.onmessage below.
  server.meddle(() => Promise.reject(new Error('offline')))
  const orderWatch = createOrderWatch()
  const followed = () => orderWatch.getSnapshot().orders.length
  orderWatch.setUser(MEMBER)
  await aSecond()
  // Its age alone says nothing: it may have been paid after all, and be on the board.
  expect(followed()).toBe(1)
  feed.onmessage?.({ data: JSON.stringify({ type: 'board', orders: [] }) } as never)
  expect(followed()).toBe(kept ? 1 : 0)
  orderWatch.dismiss()
})
