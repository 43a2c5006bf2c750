import type { DineMode } from '@/constants/dineMode'
import {
  FRIES_ID,
  friesFreeYuan,
  memberPriceYuan,
  setFixedMemberPrices,
  type WeeklyFriesCoupon,
  weeklyFriesSaveYuan,
} from '@/services/ordering/pricing'
import { Refusal } from '../http'
import { remember } from '../memory'
import { showOnBoard } from '../routes/feeds'
import { memberRecord } from '../routes/member/account'
import { whyNoRider } from '../routes/ordering/deliveryForm'
import { MEMBER_RATE } from '../seed/menu'
import { keptFor, type Member, POINT_CENTS, POINTS_CAP, type World } from '../world'
import { cartOf } from './carts'
import { menuOf, NOT_SERVED, servedIn } from './menu'
import { hasClaimed, weekOf } from './promotions'

// Orders: what they cost, how they are paid, and their way through the kitchen.

export type OrderStatus = 'placed' | 'making' | 'ready' | 'done' | 'cancelled'

export interface OrderLine {
  id: string
  name: string
  emoji: string
  price: number
  qty: number
  opts?: unknown
}

export interface Order {
  id: string
  pickup_no: string
  store_id: string
  source: string
  fulfillment: DineMode
  status: OrderStatus
  created_at: string
  updated_at: string
  items: OrderLine[]
  note: string
  payment_method: string
  payment_status: 'unpaid' | 'paid'
  amount_cents: number
  delivery?: Record<string, unknown>
  memberId: string | null
  points_used: number
  /** Names of the member's gifts that were used for it. */
  gifts: string[]
  attempts: PaymentAttempt[]
}

export interface PaymentAttempt {
  id: string
  key: string
  provider: string
  status: 'pending' | 'succeeded' | 'failed'
  app_payload: { mode: 'sandbox' }
}

export interface NewOrder {
  items: { id: string; qty: number; opts?: unknown }[]
  source?: string
  fulfillment?: DineMode
  note?: string
  payment_method?: string
  use_points?: boolean
  delivery?: Record<string, unknown>
  /** What the phone showed; another sum is refused, so that nobody pays what they did not see. */
  expected_total_cents?: number
}

export interface Orders {
  all: Order[]
  /** By owner and the key that the phone gave. */
  byKey: Map<string, Order>
  /** How long the kitchen takes: 1 for a person who watches, 0 for at once, Infinity for not at all. */
  delayFactor: number
  stopped: boolean
}

export const STORE_ID = 'weixizhuang'

/** How long an order stays in each state before the next. */
const NEXT: Partial<Record<OrderStatus, { status: OrderStatus; afterMs: number }>> = {
  placed: { status: 'making', afterMs: 12_000 },
  making: { status: 'ready', afterMs: 28_000 },
  ready: { status: 'done', afterMs: 60_000 },
}
const UNPAID_LASTS_MS = 15 * 60_000
/** The board goes on showing what is over, so that every phone sees how it ended. */
const LISTED_AFTER_END_MS = 10 * 60_000

export const ordersOf = keptFor<World, Orders>(() => ({ all: [], byKey: new Map(), delayFactor: 1, stopped: false }))

export const isOver = ({ status }: Order) => status === 'done' || status === 'cancelled'

export const hasOpenOrder = (world: World, { id }: Member): boolean =>
  ordersOf(world).all.some((order) => order.memberId === id && !isOver(order))

/** What the pickup board shows: numbers and dishes, nobody's name, address or note. */
function boardOf(world: World) {
  const recently = new Date(world.now() - LISTED_AFTER_END_MS).toISOString()
  return ordersOf(world)
    .all.filter((order) => (isOver(order) ? order.updated_at > recently : order.payment_status === 'paid'))
    .map(({ id, pickup_no, store_id, source, status, created_at, updated_at, items, payment_status }) => {
      const dishes = items.map((item) => ({ id: item.id, name: item.name, emoji: item.emoji, qty: item.qty }))
      return { id, pickup_no, store_id, source, status, created_at, updated_at, items: dishes, payment_status }
    })
}

/** An order as its owner gets it. */
export const orderRecord = ({ memberId, attempts, gifts, ...order }: Order) => order

function change(world: World, order: Order, part: Partial<Order>) {
  Object.assign(order, part, { updated_at: new Date(world.now()).toISOString() })
  showOnBoard(world, boardOf(world))
}

function later(world: World, afterMs: number, step: () => void) {
  const orders = ordersOf(world)
  const delay = afterMs * orders.delayFactor
  // With an infinite `delayFactor` no order moves by itself.
  if (Number.isFinite(delay)) setTimeout(() => orders.stopped || step(), delay).unref()
}

export function moveOrder(world: World, order: Order, status: OrderStatus): void {
  if (isOver(order) || order.status === status) return
  change(world, order, { status })
  cookOn(world, order)
}

function cookOn(world: World, order: Order) {
  const next = NEXT[order.status]
  const { status } = order
  if (next) later(world, next.afterMs, () => order.status === status && moveOrder(world, order, next.status))
}

/** The kitchen begins when an order is paid. */
export function payOrder(world: World, order: Order): void {
  if (order.payment_status === 'paid' || isOver(order)) return
  change(world, order, { payment_status: 'paid' })
  cookOn(world, order)
}

/** Ends an order that nobody has begun to cook, and gives back what it took from its member. */
export function cancelOrder(world: World, order: Order): void {
  if (order.status !== 'placed') throw new Refusal(409, '厨房已经动手了，取消不了', 'TOO_LATE')
  const member = order.memberId ? world.members.get(order.memberId) : undefined
  if (member) {
    member.points += order.points_used
    for (const gift of order.gifts) delete member.extra[gift]
  }
  moveOrder(world, order, 'cancelled')
}

/** The one-yuan portion of fries, once a week, for a member who has claimed it. */
export function weeklyCouponOf(world: World, member: Member): WeeklyFriesCoupon & Record<string, unknown> {
  const used = member.extra.coupon === weekOf(world.now())
  const claimed = hasClaimed(world, member)
  return {
    name: '1 元薯条红包',
    claimed,
    used,
    can_use: claimed && !used,
    benefit: { product_id: FRIES_ID, price_fen: 100 },
    solo_ok: false,
  }
}

/** The same sum as the cart screen shows. */
export function priceOf(world: World, member: Member | null, lines: OrderLine[], mode: DineMode, usePoints: boolean) {
  setFixedMemberPrices(menuOf(world).dishes)
  const rate = member && MEMBER_RATE
  const perks = member && memberRecord(member).opening
  const friesFree = member ? friesFreeYuan(lines, perks, rate, mode) : 0
  const coupon = member ? weeklyFriesSaveYuan(lines, weeklyCouponOf(world, member), rate, mode, friesFree) : 0
  const full = lines.reduce((sum, line) => sum + memberPriceYuan(line.price, rate, line.id) * line.qty, 0)
  const cents = Math.round((full - friesFree - coupon) * 100)
  const most = Math.floor(Math.floor(cents * POINTS_CAP) / POINT_CENTS)
  const points = member && usePoints ? Math.max(0, Math.min(member.points, most)) : 0
  const gifts = [...(friesFree ? ['fries'] : []), ...(coupon ? ['coupon'] : [])]
  return { cents: cents - points * POINT_CENTS, points, gifts }
}

function linesOf(world: World, items: NewOrder['items'], mode: DineMode): OrderLine[] {
  if (!items.length) throw new Refusal(400, '这一单是空的', 'EMPTY_ORDER')
  const unserved: string[] = []
  const lines = items.map(({ id, qty, opts }) => {
    const dish = menuOf(world).dishes.find((each) => each.id === id)
    if (!dish || !Number.isInteger(qty) || qty < 1) throw new Refusal(400, '菜单上没有这道菜', 'NO_SUCH_DISH')
    const { name, emoji, price } = dish
    if (dish.available === false || price === null) throw new Refusal(409, `${name}现在点不了`, 'UNAVAILABLE')
    if (!servedIn(dish, mode)) unserved.push(name)
    return { id, name, emoji, price, qty, ...(opts ? { opts } : {}) }
  })
  if (unserved.length) throw new Refusal(409, unserved.join('、') + NOT_SERVED[mode], 'NOT_SERVED')
  return lines
}

/** The same owner and key twice make one order. */
export function placeOrder(world: World, member: Member | null, key: string, wanted: NewOrder): Order {
  const orders = ordersOf(world)
  const known = key && orders.byKey.get(keyOf(member, key))
  if (known) return known

  const mode = wanted.fulfillment ?? 'dine_in'
  const items = linesOf(world, wanted.items, mode)
  // The address may come from a parcel, which goes everywhere.
  const noRider = mode === 'delivery' && whyNoRider(wanted.delivery?.address)
  if (noRider) throw new Refusal(409, noRider, 'TOO_FAR')
  const { cents, points, gifts } = priceOf(world, member, items, mode, wanted.use_points === true)
  const method = wanted.payment_method ?? 'pay_at_store'
  if (cents > 0 && !member) throw new Refusal(401, '先验个手机号，这单马上按会员价', 'AUTH_REQUIRED')
  if (cents > 0 && method === 'pay_at_store') throw new Refusal(400, '先付款、后厨再做，请选一种付款方式', 'PAY_FIRST')
  if (wanted.expected_total_cents !== undefined && wanted.expected_total_cents !== cents) {
    throw new Refusal(409, '金额有变化', 'PRICE_CHANGED', { amount_cents: cents, reason: '菜价或优惠刚变过' })
  }

  const now = new Date(world.now()).toISOString()
  const order: Order = {
    id: world.newId('o'),
    pickup_no: String(101 + orders.all.length),
    store_id: STORE_ID,
    source: wanted.source || 'app_menu',
    fulfillment: mode,
    status: 'placed',
    created_at: now,
    updated_at: now,
    items,
    note: wanted.note ?? '',
    payment_method: method,
    payment_status: 'unpaid',
    amount_cents: cents,
    delivery: wanted.delivery,
    memberId: member?.id ?? null,
    points_used: points,
    gifts,
    attempts: [],
  }
  orders.all.push(order)
  if (key) orders.byKey.set(keyOf(member, key), order)
  if (member) {
    cartOf(world, '', member).othersAvoid = []
    member.points -= points
    remember(world, member, { kind: 'last_order', key: 'order', value: { items: items.map(({ name }) => name), mode } })
    if (gifts.includes('fries')) member.extra.fries = 'used'
    if (gifts.includes('coupon')) member.extra.coupon = weekOf(world.now())
  }
  if (cents === 0) payOrder(world, order)
  else {
    const giveUp = () => {
      if (!orders.stopped && order.payment_status === 'unpaid' && !isOver(order)) cancelOrder(world, order)
    }
    setTimeout(giveUp, UNPAID_LASTS_MS).unref()
  }
  world.say(`Order ${order.pickup_no}: ${items.map(({ name, qty }) => `${qty} ${name}`).join(', ')}`)
  return order
}

const keyOf = (member: Member | null, key: string) => `${member?.id ?? ''}|${key}`

export const findByKey = (world: World, member: Member | null, key: string): Order | undefined =>
  ordersOf(world).byKey.get(keyOf(member, key))
