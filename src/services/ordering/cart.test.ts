import { standIn } from '@testing/standIn'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getMenuRate } from '@/api/menu'
import { getClientId, setToken } from '@/api/server'
import { dialogs } from '@/platform/dialogs'
import { http } from '@/platform/http'
import { cartOf, clearCart, linesOf } from '../../../server/ordering/carts'
import { menuOf } from '../../../server/ordering/menu'
import { type CartLine, createCart } from './cart'

const MEMBER = { id: '1' }
const FRIES = { id: 'fries_wuchuan', name: '薯条', emoji: '🍟' }
const TEA = { id: 'milk_tea', name: '奶茶', emoji: '🥛' }

let server: Awaited<ReturnType<typeof standIn>>
let alerts: ReturnType<typeof vi.spyOn>

const short = (lines: CartLine[]) => Object.fromEntries(lines.map(({ id, qty }) => [id, qty]))
const pushed = () => server.sent.filter(({ method, path }) => method === 'POST' && path.startsWith('/api/cart'))

function basketOf(member: { id: string } | null) {
  const known = member && server.world.members.get(member.id)
  return cartOf(server.world, getClientId(), known ?? null)
}
const onServer = (member: { id: string } | null = null) => short(linesOf(server.world, basketOf(member)) as CartLine[])

async function signIn(token = 't1') {
  server.world.sessions.set(token, '1')
  await setToken(token)
}

async function cartWithTea() {
  const cart = createCart()
  cart.follow(null)
  cart.add(TEA)
  await server.until(() => onServer()[TEA.id] === 1)
  return cart
}

beforeEach(async () => {
  server = await standIn()
  alerts = vi.spyOn(dialogs, 'show').mockResolvedValue(0)
  server.world.members.set('1', { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} })
  await setToken(null)
})
afterEach(() => server.stop())

test('quick taps on a bad network end equal on phone and server, and a read never undoes them', async () => {
  const cart = createCart()
  cart.follow(null)
  let lost = 0
  server.meddle(({ method }) => {
    if (method === 'POST' && ++lost % 3 === 1) throw new TypeError('no network')
  })
  for (let tap = 0; tap < 5; tap++) {
    cart.add(FRIES)
    if (tap === 2) void cart.hydrate()
  }
  cart.add(TEA, 2)
  cart.setQty(FRIES.id, 3)
  expect(short(cart.getSnapshot().lines)).toEqual({ [FRIES.id]: 3, [TEA.id]: 2 })
  await server.until(() => cart.getSnapshot().lines.every((line) => line.price))
  expect(short(cart.getSnapshot().lines)).toEqual({ [FRIES.id]: 3, [TEA.id]: 2 })
  expect(onServer()).toEqual({ [FRIES.id]: 3, [TEA.id]: 2 })

  lost = 0
  cart.clear()
  await server.until(() => !Object.keys(onServer()).length)
})

test('taps made without a network reach the server once it is back', async () => {
  const cart = await cartWithTea()
  let isOffline = true
  server.meddle(() => {
    if (isOffline) throw new TypeError('no network')
  })
  cart.add(FRIES, 2)
  cart.setQty(TEA.id, 5)
  await server.until(() => Date.now() > cart.touchedAt() + 10_000)
  await cart.hydrate()
  isOffline = false
  await cart.hydrate()
  expect(short(cart.getSnapshot().lines)).toEqual({ [FRIES.id]: 2, [TEA.id]: 5 })
  expect(onServer()).toEqual({ [FRIES.id]: 2, [TEA.id]: 5 })
})

test('the menus that no network brought at the start come with the next request', async () => {
  let isOffline = true
  server.meddle(() => {
    if (isOffline) throw new TypeError('no network')
  })
  const cart = createCart()
  const stop = cart.start()
  await vi.advanceTimersByTimeAsync(1000)
  isOffline = false
  await cart.sendTaps()
  await server.until(() => cart.getSnapshot().shipOk)
  expect(getMenuRate()).toBeLessThan(1)
  stop()
})

test('what is sent again is the basket of now', async () => {
  const cart = await cartWithTea()
  let isOffline = true
  server.meddle(({ method }) => {
    if (isOffline && method === 'POST') throw new TypeError('no network')
  })
  cart.clear()
  cart.add(FRIES)
  await server.until(() => Date.now() > cart.touchedAt() + 10_000)
  isOffline = false
  cart.setQty(FRIES.id, 4)
  await server.until(() => onServer()[FRIES.id] === 4)
  await cart.hydrate()
  expect(short(cart.getSnapshot().lines)).toEqual({ [FRIES.id]: 4 })
  expect(onServer()).toEqual({ [FRIES.id]: 4 })
})

test('an answer from before a tap does not count', async () => {
  const cart = createCart()
  cart.follow(null)
  const slow = server.hold('GET')
  const read = cart.hydrate()
  await server.until(() => slow.arrived)
  cart.add(FRIES)
  slow.letGo()
  await server.until(() => Boolean(cart.getSnapshot().lines[0]?.price))
  await read
  expect(short(cart.getSnapshot().lines)).toEqual({ [FRIES.id]: 1 })
})

test('an answer that a later one has overtaken does not count', async () => {
  const cart = createCart()
  const slow = new TransformStream()
  vi.spyOn(http, 'fetch').mockResolvedValueOnce(new Response(slow.readable))
  const early = cart.hydrate()
  basketOf(null).quantities.set(TEA.id, 1)
  await cart.hydrate()
  await new Response('{"items":[]}').body?.pipeTo(slow.writable)
  await early
  expect(short(cart.getSnapshot().lines)).toEqual({ [TEA.id]: 1 })
})

test('a refused dish goes back to what the server has, and one dialog for each dish says why', async () => {
  const dish = menuOf(server.world).dishes.find(({ id }) => id === FRIES.id)
  if (dish) dish.stock_left = 2
  basketOf(null).avoids.push('奶')
  alerts.mockReturnValue(new Promise(() => {}))
  const cart = createCart()
  cart.follow(null)
  for (let tap = 0; tap < 5; tap++) cart.add(FRIES)
  cart.add(TEA)
  await server.until(() => pushed().length === 6)
  await server.until(() => cart.getSnapshot().lines.length === 1)
  expect(short(cart.getSnapshot().lines)).toEqual({ [FRIES.id]: 2 })
  expect(onServer()).toEqual({ [FRIES.id]: 2 })
  expect(alerts.mock.calls).toEqual([
    [{ title: '没加进去', message: '草原现切薯条只剩 2 份了' }],
    [{ title: '没加进去', message: expect.stringContaining('你说过不能吃') }],
  ])
})

test('a guest takes the basket along, with what was added while signing in', async () => {
  const cart = createCart()
  cart.follow(null)
  cart.add(FRIES, 2)
  cart.add(TEA)
  cart.setDineMode('takeout')
  await server.until(() => pushed().length === 2)
  basketOf(MEMBER).quantities.set(FRIES.id, 3).set('shouba', 1)
  await signIn()
  cart.follow(MEMBER)
  cart.add({ id: 'bone_marrow', name: '牛骨髓' })
  await server.until(
    () => cart.getSnapshot().lines.length === 4 && cart.getSnapshot().lines.every(({ price }) => price),
  )
  const all = { [FRIES.id]: 3, shouba: 1, [TEA.id]: 1, bone_marrow: 1 }
  expect(short(cart.getSnapshot().lines)).toEqual(all)
  expect(onServer(MEMBER)).toEqual(all)
  expect(cart.getSnapshot().dineMode).toBe('takeout')
})

test("a dish taken out after the sign-in does not come back with the guest's basket", async () => {
  const cart = createCart()
  cart.follow(null)
  cart.add(FRIES)
  cart.add(TEA)
  await signIn()
  cart.follow(MEMBER)
  cart.add(FRIES)
  cart.setQty(FRIES.id, 0)
  await server.until(() => Boolean(cart.getSnapshot().lines[0]?.price))
  expect(onServer(MEMBER)).toEqual({ [TEA.id]: 1 })
})

test('nothing that waited at the sign-out is sent afterwards, and a late refusal changes nothing', async () => {
  await signIn()
  basketOf(MEMBER).avoids.push('奶')
  const cart = createCart()
  cart.follow(MEMBER)
  const slow = server.hold('POST')
  cart.add(TEA)
  cart.add(FRIES)
  cart.clear()
  await server.until(() => slow.arrived)
  await setToken(null)
  cart.follow(null)
  slow.letGo()
  await cart.hydrate()
  expect(pushed().map(({ body }) => body.id)).toEqual([TEA.id])
  expect(cart.getSnapshot().lines).toEqual([])
  expect(alerts).not.toHaveBeenCalled()
})

test('a read that a tap has put off is made, each time', async () => {
  const cart = createCart()
  for (const dish of [FRIES, TEA]) {
    const slow = server.hold('GET')
    void cart.hydrate()
    await server.until(() => slow.arrived)
    cart.add(dish)
    await server.until(() => dish.id in onServer())
    await server.until(() => Date.now() > cart.touchedAt() + 1000)
    slow.letGo()
    await server.until(() => cart.getSnapshot().lines.every(({ price }) => price))
  }
})

test('a tap that reaches the server after the order does not bring its dish back', async () => {
  const cart = createCart()
  cart.follow(null)
  const slow = server.hold('POST')
  cart.add(TEA)
  // It counts as lost, and is sent once more.
  await server.until(() => onServer()[TEA.id] === 1)
  cart.clear()
  await server.until(() => onServer()[TEA.id] === undefined)
  const before = pushed().length
  slow.letGo()
  await server.until(() => pushed().length > before)
  await cart.hydrate()
  expect(cart.getSnapshot().lines).toEqual([])
})

test('a tap whose answer got lost is not made again when its dish was ordered by talking meanwhile', async () => {
  const cart = createCart()
  cart.follow(null)
  await cart.hydrate()
  const { fetch } = http
  vi.spyOn(http, 'fetch').mockImplementationOnce(async (...request) => {
    await fetch(...request)
    throw new TypeError('no network')
  })
  cart.add(TEA)
  await server.until(() => onServer()[TEA.id] === 1)
  clearCart(basketOf(null))
  cart.replace([])
  await server.until(() => pushed().length === 2)
  await cart.hydrate()
  expect(cart.getSnapshot().lines).toEqual([])
})

test('a reply that never ends holds the next tap up for a while, not for good', async () => {
  const cart = createCart()
  const endless = new Response(new ReadableStream())
  vi.spyOn(http, 'fetch').mockResolvedValueOnce(endless)
  cart.add(FRIES)
  cart.add(TEA)
  await server.until(() => TEA.id in onServer())
  expect(onServer()).toEqual({ [FRIES.id]: 1, [TEA.id]: 1 })
})

test('a basket that the server made is taken over silently, and the same dishes again change nothing', () => {
  const cart = createCart()
  cart.replace([
    { ...FRIES, qty: 2 },
    { ...TEA, qty: 1 },
  ])
  const touched = cart.touchedAt()
  cart.replace([
    { ...TEA, qty: 1 },
    { ...FRIES, qty: 2 },
  ])
  expect(cart.touchedAt()).toBe(touched)
  expect(cart.getSnapshot().lines.map(({ id }) => id)).toEqual([FRIES.id, TEA.id])
  cart.replace([])
  expect(cart.touchedAt()).toBeGreaterThan(touched)
  expect(pushed()).toEqual([])
})

test('delivery details belong to one user; a guest who signs in keeps those just entered', async () => {
  const cart = createCart()
  cart.follow(null)
  cart.setDeliveryInfo({ name: '李雷', phone: '138-0013-8000转2', addr: ' 苇溪庄 3 号 ' })
  const info = { contact: '李雷', phone: '13800138000', address: '苇溪庄 3 号', addr: '苇溪庄 3 号' }
  expect(cart.getSnapshot().deliveryInfo).toEqual(info)
  cart.follow(MEMBER)
  await server.until(() => localStorage.getItem('lanhe_last_delivery_info_v1:u:1') !== null)
  await server.until(() => localStorage.getItem('lanhe_last_delivery_info_v1:guest') === null)
  cart.follow({ id: '2' })
  expect(cart.getSnapshot().deliveryInfo).toBeNull()
  cart.follow(MEMBER)
  await server.until(() => cart.getSnapshot().deliveryInfo !== null)
  expect(cart.getSnapshot().deliveryInfo).toEqual(info)
})

test('an address that was told stands in the way of the earlier one until the guest confirms it', async () => {
  const home = { contact: '李雷', phone: '13800138000', address: '苇溪庄 3 号', addr: '苇溪庄 3 号' }
  const said = { contact: '', phone: '', address: '望京街10号', addr: '望京街10号' }
  const stored = () => localStorage.getItem('lanhe_last_delivery_info_v1:u:1') ?? ''
  const cart = createCart()
  const shown = () => {
    const { deliveryInfo, saidDelivery } = cart.getSnapshot()
    return [deliveryInfo?.address, saidDelivery?.address]
  }
  cart.follow(MEMBER)
  cart.setDeliveryInfo(home)
  expect([cart.isNewCard('a1'), cart.isNewCard('a1')]).toEqual([true, false])
  cart.openDelivery(said)
  expect(shown()).toEqual([undefined, said.address])

  // A restart changes nothing, and the card that comes with the bill is no news.
  await server.until(() => stored().includes(said.address))
  const restarted = createCart()
  restarted.follow(MEMBER)
  await server.until(() => restarted.getSnapshot().saidDelivery !== null)
  expect(restarted.isNewCard('a1')).toBe(false)
  cart.setDeliveryInfo(home)
  expect(shown()).toEqual([home.address, undefined])
})

test('what was told for an order ends with it', async () => {
  const cart = createCart()
  cart.follow(MEMBER)
  const stored = () => localStorage.getItem('lanhe_last_delivery_info_v1:u:1')
  cart.openDelivery({ contact: '', phone: '', address: '望京街10号', addr: '望京街10号' })
  await server.until(() => stored() !== null)
  cart.clear()
  expect(cart.getSnapshot()).toMatchObject({ saidDelivery: null, deliveryInfo: null })
  await server.until(() => stored() === null)
})

test('what a guest told or confirmed goes before the address of the member that they sign in as', async () => {
  const home = { contact: '李雷', phone: '13800138000', address: '苇溪庄 3 号', addr: '苇溪庄 3 号' }
  const other = { ...home, address: '望京街10号', addr: '望京街10号' }
  const cart = createCart()
  for (const give of [cart.setDeliveryInfo, cart.openDelivery]) {
    cart.follow(MEMBER)
    cart.setDeliveryInfo(home)
    await vi.advanceTimersByTimeAsync(25)
    cart.follow(null)
    give(other)
    cart.follow(MEMBER)
    await server.until(() => cart.getSnapshot().saidDelivery !== null)
    expect(cart.getSnapshot()).toMatchObject({ deliveryInfo: null, saidDelivery: other })
  }
})

test("a note to the kitchen comes back with its owner's basket, and goes with the order", async () => {
  basketOf(null).quantities.set(FRIES.id, 1)
  basketOf(MEMBER).quantities.set(TEA.id, 1)
  /** The basket and its note as soon as the app that has just started knows the dishes. */
  const afterRestart = async (user: { id: string } | null) => {
    const cart = createCart()
    cart.follow(user)
    await server.until(() => cart.getSnapshot().count > 0)
    return { cart, note: cart.getSnapshot().note }
  }
  await signIn()
  const first = await afterRestart(MEMBER)
  for (const typed of ['花', '花生', '花生过敏']) first.cart.setNote(typed)
  const member = await afterRestart(MEMBER)
  expect(member.note).toBe('花生过敏')

  // The sign-in runs out unnoticed: the server shows a guest's basket, which is empty.
  basketOf(null).quantities.clear()
  for (const [token, seeIt] of [
    ['t2', member.cart.hydrate],
    ['t3', () => member.cart.replace([])],
  ] as const) {
    await setToken('gone')
    await seeIt()
    expect(member.cart.getSnapshot()).toMatchObject({ count: 0, note: '' })
    await signIn(token)
    member.cart.follow(MEMBER)
    await server.until(() => member.cart.getSnapshot().count > 0)
    expect(member.cart.getSnapshot().note).toBe('花生过敏')
  }

  await setToken(null)
  basketOf(null).quantities.set(FRIES.id, 1)
  const guest = await afterRestart(null)
  expect(guest.note).toBe('')
  guest.cart.setNote('少辣')
  await signIn()
  guest.cart.follow(MEMBER)
  await server.until(() => guest.cart.getSnapshot().count === 2)
  expect(guest.cart.getSnapshot().note).toBe('花生过敏，少辣')

  guest.cart.clear()
  await server.until(() => !Object.keys(onServer(MEMBER)).length)
  for (const user of [MEMBER, null]) {
    await setToken(user && 't1')
    basketOf(user).quantities.set(TEA.id, 1)
    expect((await afterRestart(user)).note).toBe('')
  }
})

test('a note that waits for the next sign-in is joined by what is written meanwhile, also after an order', async () => {
  const cart = createCart()
  const stored = () => localStorage.getItem('lanhe_cart_note_v1:u:1')
  const lapse = async () => {
    basketOf(null).quantities.clear()
    await setToken('gone')
    await cart.hydrate()
    expect(cart.getSnapshot()).toMatchObject({ count: 0, note: '' })
  }
  basketOf(MEMBER).quantities.set(TEA.id, 1)
  await signIn()
  cart.follow(MEMBER)
  await server.until(() => cart.getSnapshot().count > 0)
  cart.setNote('花生过敏')

  await lapse()
  cart.add(FRIES)
  cart.setNote('多放辣')
  cart.clear()
  cart.add(FRIES)
  cart.setNote('少盐')
  expect(stored()).toBe('花生过敏，少盐')
  await signIn('t2')
  cart.follow(MEMBER)
  await server.until(() => cart.getSnapshot().count === 2)
  expect(cart.getSnapshot().note).toBe('花生过敏，少盐')
  cart.setNote('')
  expect(stored()).toBeNull()
})

test('a note ends with a basket that the member has ordered on another phone', async () => {
  basketOf(MEMBER).quantities.set(TEA.id, 1)
  await signIn()
  const cart = createCart()
  cart.follow(MEMBER)
  await server.until(() => cart.getSnapshot().count > 0)
  cart.setNote('送到门口')
  basketOf(MEMBER).quantities.clear()
  await cart.hydrate()
  await server.until(() => localStorage.getItem('lanhe_cart_note_v1:u:1') === null)
})
