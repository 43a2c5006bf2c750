import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/request'
import { createCartOrderFlow } from './orderFlow'
import type { CheckoutSnapshot } from './payload'
import { createPendingOrders } from './pendingOrders'
import { TAKEN_AWAY } from './snapshot.testing'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const TEA = { id: 'tea', name: '奶茶', emoji: '🍵', qty: 1 }
const NEW_PRICE = new ApiError('金额有变化', 'PRICE_CHANGED', 409, 0, { amount_cents: 1250 })
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const never = () => new Promise<never>(() => {})
const slowly = (ms: number) => () => new Promise<void>((resolve) => setTimeout(resolve, ms))
const lost = () => {
  throw new TypeError('Network request failed')
}

/** A phone, a basket and a server that makes one order for each key. */
function world() {
  const disk = new Map<string, string>()
  const orders = new Map<string, { id: string; payment_method: string; payment_status?: string }>()
  const basket = { lines: [TEA], touched: 1 }
  const sums = { payable: 12 }
  const choices: Partial<CheckoutSnapshot> = {}
  const opts: { tea?: Record<string, string> } = {}
  const me = { id: 'u1' as string | null }
  const seen: string[] = []
  const followed: string[] = []
  /** What happens on the way to the server and back; each entry for one request. */
  const way: { there?: () => unknown; back?: () => unknown }[] = []
  const answers: number[] = []
  const trouble = { disk: false, lookup: false }
  const check = () => {
    if (trouble.disk) throw new Error('disk full')
  }

  /** A start of the app: what was only in memory is gone. */
  function start() {
    const records = createPendingOrders({
      get: async (key) => disk.get(key) ?? null,
      set: async (key, value) => {
        check()
        disk.set(key, value)
      },
      remove: async (...keys) => void keys.map((key) => disk.delete(key)),
    })
    const openCart = () => {
      const flow = createCartOrderFlow({
        records,
        user: () => (me.id ? { id: me.id } : null),
        token: () => me.id ?? '',
        checkout: () => ({ ...TAKEN_AWAY, ...sums, ...choices, lines: basket.lines }),
        loadWaysToPay: async () => {
          if (!trouble.lookup) Object.assign(choices, { waysKnown: true, paymentMethod: 'alipay' })
        },
        savedOpts: () => opts.tea ?? null,
        cart: {
          lines: () => basket.lines,
          touchedAt: () => basket.touched,
          clear: () => {
            basket.lines = []
          },
          loaded: async () => {},
        },
        createOrder: async ({ idempotencyKey: key = '', token }) => {
          const owner = `${token}|${key}`
          expect(disk.get(`lanhe_pending_order:${token}`)).toContain(key)
          const { there, back } = way.shift() ?? {}
          await there?.()
          const order = orders.get(owner) ?? { id: `o${orders.size + 1}`, payment_method: 'alipay' }
          orders.set(owner, order)
          return ((await back?.()) as undefined) ?? order
        },
        fetchOrderByKey: async (key) => {
          if (trouble.lookup) lost()
          const order = orders.get(`${me.id}|${key}`)
          return order ? { found: true, order } : { found: false }
        },
        follow: ({ id = '' }) => void followed.push(id),
        ask: async ({ title, message }) => {
          seen.push(/¥[\d.]+(（.*）)?/.exec(message)?.[0] ?? title)
          return answers.shift() ?? -1
        },
        showPartySize: () => {},
        openDelivery: () => void seen.push('→ address'),
        openRegister: () => void seen.push('→ register'),
        openPickup: ({ id }) => void seen.push(`→ ${id}`),
        landOnPickup: ({ id }, autoPay) => {
          seen.push(`⇒ ${id}${autoPay ? ' pay' : ''}`)
          flow.blur()
        },
        reloadOpening: () => {},
      })
      flow.focus()
      return flow
    }
    return openCart
  }
  const change = () => {
    basket.lines = [{ ...TEA, qty: basket.lines.length + 1 }]
    basket.touched++
  }
  return { disk, orders, basket, sums, choices, opts, me, seen, followed, way, answers, trouble, start, change }
}

const putBack = ({ basket }: ReturnType<typeof world>) => {
  basket.lines = [TEA]
  basket.touched++
}

const payAll = ({ orders }: ReturnType<typeof world>) => {
  for (const order of orders.values()) order.payment_status = 'paid'
}

async function opened(phone: ReturnType<typeof world>, openCart = phone.start()) {
  const flow = openCart()
  await settle()
  return { flow, openCart }
}

test('a press makes one order, empties the basket and goes on to the payment', async () => {
  const phone = world()
  const { flow } = await opened(phone)
  void flow.submit()
  expect(flow.getSnapshot().busy).toBe(true)
  void flow.submit()
  await settle()
  expect(phone.seen).toEqual(['⇒ o1 pay'])
  expect(phone.basket.lines).toEqual([])
  expect(phone.orders.size).toBe(1)
  expect(phone.disk.size).toBe(0)
})

test('a press asks for the ways to pay that a dead network has kept back', async () => {
  const phone = world()
  Object.assign(phone.choices, { waysKnown: false, paymentMethod: 'pay_at_store' })
  const { flow } = await opened(phone)
  phone.trouble.lookup = true
  await flow.submit()
  expect(phone.seen.splice(0)).toEqual(['先不下单'])
  phone.trouble.lookup = false
  await flow.submit()
  expect(phone.seen).toEqual(['⇒ o1 pay'])
})

test('the app dies with the order on its way: the next start finds it', async () => {
  const phone = world()
  phone.way.push({ back: never })
  const before = await opened(phone)
  void before.flow.submit()
  await settle()

  phone.answers.push(0)
  const { flow } = await opened(phone)
  expect(phone.seen).toEqual(['上一单其实下成了', '→ o1'])
  expect(phone.followed).toEqual(['o1'])
  expect(phone.basket.lines).toEqual([TEA])
  expect(flow.getSnapshot()).toMatchObject({ ready: true, blockReason: null })
  expect(phone.orders.size).toBe(1)
})

/** The app dies with an order on a long way, starts again and hears that there is none. Gives its arrival. */
async function lateOrder(phone: ReturnType<typeof world>) {
  let arrive = () => {}
  const way = new Promise<void>((resolve) => {
    arrive = resolve
  })
  phone.way.push({ there: () => way, back: never })
  void (await opened(phone)).flow.submit()
  await settle()
  await opened(phone)
  return () => {
    arrive()
    return settle()
  }
}

test.each([
  ['says so again', false],
  ['can not be asked', true],
])('a late order and the next press are one, when the server knew of none and %s', async (_name, lookupFails) => {
  const phone = world()
  const arrival = await lateOrder(phone)
  phone.trouble.lookup = lookupFails
  const { flow } = await opened(phone)
  await flow.submit()
  await arrival()
  expect(phone.seen).toEqual(['⇒ o1 pay'])
  expect(phone.orders.size).toBe(1)
})

test('a late order at a price that was agreed to is one with the next press at that price', async () => {
  const phone = world()
  phone.way.push({ there: () => Promise.reject(NEW_PRICE) })
  phone.answers.push(1)
  const arrival = await lateOrder(phone)
  phone.sums.payable = 12.5
  await (await opened(phone)).flow.submit()
  await arrival()
  expect(phone.seen).toEqual(['¥12.50', '⇒ o1 pay'])
  expect(phone.orders.size).toBe(1)
})

test.each([
  ['先不下', 0, []],
  ['the back key, which presses no button', -1, []],
  ['确认', 1, ['⇒ o1 pay']],
])('asked about a new price, %s', async (_answer, button, landed) => {
  const phone = world()
  phone.way.push({ there: () => Promise.reject(NEW_PRICE) })
  phone.answers.push(button)
  await (await opened(phone)).flow.submit()
  expect(phone.seen).toEqual(['¥12.50', ...landed])
  expect(phone.orders.size).toBe(landed.length)
})

test('an order that the server does not know is looked for until it is two minutes old', async () => {
  const phone = world()
  await lateOrder(phone)
  vi.setSystemTime(Date.now() + 119_000)
  await opened(phone)
  expect(phone.disk.size).toBe(1)
  vi.setSystemTime(Date.now() + 1000)
  await opened(phone)
  expect(phone.disk.size).toBe(0)
})

test('a press that was given up leaves no record behind a newer order', async () => {
  const phone = world()
  const { flow, openCart } = await opened(phone)
  phone.way.push({ there: lost })
  void flow.submit()
  await settle()
  flow.blur()
  // While the first screen waits to send again, another one orders something else.
  const next = await opened(phone, openCart)
  phone.change()
  await next.flow.submit()
  await settle(3000)

  phone.basket.lines = [{ ...TEA, qty: 2 }]
  await (await opened(phone)).flow.submit()
  expect(phone.seen).toEqual(['⇒ o1 pay', '⇒ o2 pay'])
})

test.each([
  ['the reply is lost', lost],
  ['the reply never ends', never],
  ['the reply holds no order', () => ({})],
  ['the server stumbles', () => Promise.reject(new ApiError('服务器出了点岔子', 'REQUEST_FAILED', 500))],
])('%s: the same order is sent again', async (_name, back) => {
  const phone = world()
  phone.way.push({ back })
  const { flow } = await opened(phone)
  void flow.submit()
  await settle(24_000)
  expect(phone.seen).toEqual(['⇒ o1 pay'])
  expect(phone.orders.size).toBe(1)
})

test('no reply at all: the next press finds the order, or blocks while nobody can tell', async () => {
  const phone = world()
  phone.way.push({ back: lost }, { there: lost }, { there: lost })
  const { flow } = await opened(phone)
  void flow.submit()
  await settle(7000)
  expect(phone.seen.splice(0)).toEqual(['我还没拿到结果'])

  phone.trouble.lookup = true
  await flow.submit()
  await settle()
  expect(phone.seen.splice(0)).toEqual(['先不下单'])
  expect(flow.getSnapshot().blockReason).toContain('查不到上一单有没有下成')

  phone.trouble.lookup = false
  await flow.submit()
  await settle()
  expect(phone.seen).toEqual(['先不下单', '上一单其实下成了'])
  expect(phone.orders.size).toBe(1)
})

const HOME = { contact: '其其格', phone: '13800138000', address: '青城路 8 号', addr: '青城路 8 号' }
const DELIVERED = { dineMode: 'delivery', deliveryInfo: HOME }

test.each<[string, (phone: ReturnType<typeof world>) => unknown, string[], number]>([
  ['to have it delivered', ({ choices }) => Object.assign(choices, DELIVERED), ['⇒ o2 pay'], 2],
  ['a remark', ({ choices }) => Object.assign(choices, { noteText: '花生过敏' }), ['⇒ o2 pay'], 2],
  ['other options', ({ opts }) => Object.assign(opts, { tea: { 糖: '无糖' } }), ['⇒ o2 pay'], 2],
  ['to pay otherwise', ({ choices }) => Object.assign(choices, { paymentMethod: 'wechat' }), ['⇒ o1 pay'], 1],
  [
    'a remark on what is being cooked',
    (phone) => {
      phone.choices.noteText = '花生过敏'
      payAll(phone)
    },
    ['上一单其实下成了'],
    1,
  ],
])('every reply is lost, and the guest now wants %s', async (_name, choose, seen, orders) => {
  const phone = world()
  phone.way.push({ back: lost }, { there: lost }, { there: lost })
  const { flow } = await opened(phone)
  void flow.submit()
  await settle(7000)
  choose(phone)
  await flow.submit()
  expect(phone.seen).toEqual(['我还没拿到结果', ...seen])
  expect(phone.orders.size).toBe(orders)
})

test('the gift of an unpaid order is missing from the next one, and the guest is told why', async () => {
  const phone = world()
  phone.way.push({ back: lost }, { there: lost }, { there: lost }, { there: () => Promise.reject(NEW_PRICE) })
  const { flow } = await opened(phone)
  void flow.submit()
  await settle(7000)
  phone.choices.noteText = '花生过敏'
  await flow.submit()
  expect(phone.seen).toEqual(['我还没拿到结果', expect.stringMatching(/^¥12.50（刚才那单没付款，.*）$/)])
  expect(phone.followed).toEqual([])
})

test('the basket changes while the order is sent: the order lands, the basket stays', async () => {
  const phone = world()
  phone.way.push({ there: phone.change })
  const { flow } = await opened(phone)
  await flow.submit()
  expect(phone.seen).toEqual(['这单下成了', '⇒ o1 pay'])
  expect(phone.basket.lines).toHaveLength(1)
})

test.each([
  ['the next press orders the new basket', () => {}, ['⇒ o2 pay'], 2],
  ['changed back, it is not ordered twice', putBack, ['上一单其实下成了'], 1],
  ['an order that is being cooked is shown first', payAll, ['上一单其实下成了'], 1],
])('the basket changes and the reply is lost; %s', async (_name, then, seen, orders) => {
  const phone = world()
  phone.way.push({ there: phone.change, back: lost })
  const { flow } = await opened(phone)
  await flow.submit()
  await settle(7000)
  expect(phone.seen.splice(0)).toEqual(['篮子变了'])
  expect(phone.orders.size).toBe(1)

  then(phone)
  await flow.submit()
  expect(phone.seen).toEqual(seen)
  expect(phone.orders.size).toBe(orders)
})

test.each([
  ['the order is sent', undefined],
  ['its reply is lost', lost],
])('who leaves while %s finds it on coming back', async (_name, back) => {
  const phone = world()
  const { flow } = await opened(phone)
  phone.way.push({ there: slowly(500), back })
  void flow.submit()
  await settle()
  flow.blur()
  await settle(1000)
  expect(phone.seen).toEqual([])
  flow.focus()
  expect(flow.getSnapshot().ready).toBe(false)
  await settle()
  expect(phone.seen).toEqual(['上一单其实下成了'])
  expect(phone.orders.size).toBe(1)
})

test('another cart screen waits for a send that goes on: asked now, the server would know of nothing', async () => {
  const phone = world()
  const { flow, openCart } = await opened(phone)
  phone.way.push({ there: slowly(5000) })
  void flow.submit()
  await settle()
  flow.blur()
  const next = openCart()
  await settle(4000)
  expect(next.getSnapshot()).toMatchObject({ ready: false, blockReason: null })
  await settle(2000)
  expect(phone.seen).toEqual(['上一单其实下成了'])
  expect(phone.orders.size).toBe(1)
  expect(phone.disk.size).toBe(0)
})

test('a cart screen below the one that ordered looks for that order first', async () => {
  const phone = world()
  const { flow: below, openCart } = await opened(phone)
  below.blur()
  const { flow } = await opened(phone, openCart)
  phone.way.push({ back: lost }, { there: lost }, { there: lost })
  void flow.submit()
  await settle(7000)
  flow.blur()
  below.focus()
  await below.submit()
  expect(phone.seen).toEqual(['我还没拿到结果', '⇒ o1 pay'])
  expect(phone.orders.size).toBe(1)
})

test("another user takes the phone: nothing of the first one's order reaches them", async () => {
  const phone = world()
  const { flow } = await opened(phone)
  phone.way.push({ there: slowly(1000) })
  void flow.submit()
  await settle()
  phone.me.id = 'u2'
  flow.blur()
  flow.focus()
  await settle(2000)
  expect(phone.seen).toEqual([])
  expect(flow.getSnapshot()).toEqual({ busy: false, ready: true, blockReason: null })
  await flow.submit()
  expect(phone.seen.splice(0)).toEqual(['⇒ o2 pay'])

  phone.me.id = 'u1'
  phone.basket.lines = [TEA]
  const back = await opened(phone)
  expect(phone.seen).toEqual(['上一单其实下成了'])
  expect(back.flow.getSnapshot().ready).toBe(true)
  expect(phone.orders.size).toBe(2)
})

test.each([
  ['agreed to', 1, ['¥12.50', '⇒ o1 pay'], 1],
  ['declined', 0, ['¥12.50'], 0],
])('a new price is %s', async (_name, answer, seen, orders) => {
  const phone = world()
  phone.way.push({ there: () => Promise.reject(NEW_PRICE) })
  phone.answers.push(answer)
  const { flow } = await opened(phone)
  await flow.submit()
  expect(phone.seen).toEqual(seen)
  expect(phone.orders.size).toBe(orders)
  expect(phone.disk.size).toBe(0)
})

test('a refusal is told in the words of the server, and not sent again', async () => {
  const phone = world()
  phone.way.push({ there: () => Promise.reject(new ApiError('奶茶现在点不了', 'UNAVAILABLE', 409)) })
  const { flow } = await opened(phone)
  await flow.submit()
  await settle(7000)
  expect(phone.seen).toEqual(['下单没成'])
  expect(phone.orders.size).toBe(0)
})

test('an order that the phone can not remember does not leave; later it does', async () => {
  const phone = world()
  const { flow } = await opened(phone)
  phone.trouble.disk = true
  for (let press = 0; press < 3; press++) await flow.submit()
  expect(phone.seen.splice(0)).toEqual(['先等一下', '先等一下', '先不下单'])
  expect(phone.orders.size).toBe(0)
  phone.trouble.disk = false
  await flow.submit()
  expect(phone.seen).toEqual(['⇒ o1 pay'])
})

test('a broken record sends the guest to look at their orders, and lets them order when they are back', async () => {
  const phone = world()
  phone.disk.set('lanhe_pending_order:u1', '{"key":')
  const { flow } = await opened(phone)
  flow.blur()
  flow.focus()
  await settle()
  await flow.submit()
  expect(phone.seen).toEqual(['先不下单'])
  flow.blur()
  flow.focus()
  await settle()
  await flow.submit()
  expect(phone.seen).toEqual(['先不下单', '⇒ o1 pay'])
})
