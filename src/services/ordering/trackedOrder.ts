import type { BoardSnapshot, OrderRecord } from '@/api/orders'
import { bjDate } from '@/lib/bjDate'
import { fieldsOf, isFields, listOf, numberOf, reshaped, textOf } from '@/lib/shape'
import type { Provider } from './payment'

// The order that is being followed, as plain rules: what belongs to it and what a new word about it
// changes. Orders come here as the server sends them, from a link, or from the phone's storage.

type Timestamp = string | number | null

export interface TrackedOrder {
  id: string
  pickup_no: string
  store_id: string
  source: string
  /** "placed", "making", "ready", "done" or "cancelled". */
  status: string
  created_at: Timestamp
  updated_at: Timestamp
  items: NonNullable<OrderRecord['items']>
  payment_method?: string
  payment_status?: string
  amount_cents?: number
  /** When this phone first followed it, by the phone's own clock. Older records lack it. */
  followed_at?: number
}

const DEFAULT_STORE = 'weixizhuang'
const ITEM_FIELDS = { name: textOf, emoji: textOf, qty: numberOf }
const COOKED = ['making', 'ready', 'done']

const timestampOf = (value: unknown): Timestamp => numberOf(value) || textOf(value) || null
const msOf = (value: unknown): number => {
  const timestamp = timestampOf(value)
  return timestamp === null ? Number.NaN : new Date(timestamp).getTime()
}
const storeOf = (order: unknown) => textOf(fieldsOf(order).store_id) || DEFAULT_STORE

/** A complete record from anything. What is missing has its default; payment fields may stay away. */
export function normalizeTrackedOrder(value: unknown): TrackedOrder {
  const given = fieldsOf(value)
  const order: TrackedOrder = {
    id: textOf(given.id),
    pickup_no: textOf(given.pickup_no),
    store_id: storeOf(given),
    source: textOf(given.source),
    status: textOf(given.status) || 'placed',
    created_at: timestampOf(given.created_at),
    updated_at: timestampOf(given.updated_at),
    items: listOf(given.items)
      .filter(isFields)
      .map((item) => reshaped(item, ITEM_FIELDS)),
  }
  const amount = numberOf(given.amount_cents)
  if (given.payment_method) order.payment_method = textOf(given.payment_method)
  if (given.payment_status) order.payment_status = textOf(given.payment_status)
  if (amount !== null) order.amount_cents = amount
  const followedAt = numberOf(given.followed_at)
  if (followedAt !== null) order.followed_at = followedAt
  return order
}

/** The calendar date in Beijing, or "". Pickup numbers start again with every day. */
export function businessDay(timestamp: unknown): string {
  const at = msOf(timestamp)
  return Number.isNaN(at) ? '' : bjDate(at)
}

/** Names an order by what is called at the counter, so that its ready alert sounds once. */
export function orderIdentity(order: unknown): string {
  const { created_at, pickup_no } = fieldsOf(order)
  return [storeOf(order), businessDay(created_at), textOf(pickup_no)].join('|')
}

export function isMyOrder(watched: unknown, other: unknown): boolean {
  if (!isFields(watched) || !isFields(other) || !textOf(other.pickup_no)) return false
  if (textOf(watched.id) && textOf(other.id)) return textOf(watched.id) === textOf(other.id)
  if (textOf(watched.pickup_no) !== textOf(other.pickup_no) || storeOf(watched) !== storeOf(other)) return false
  const [day, otherDay] = [businessDay(watched.created_at), businessDay(other.created_at)]
  return !day || !otherDay || day === otherDay
}

export function mergeTrackedOrder(old: unknown, news: unknown): TrackedOrder {
  const before = normalizeTrackedOrder(old)
  const after = normalizeTrackedOrder(news)
  const same = after.id ? !before.id || before.id === after.id : isMyOrder(before, after)
  if (!same) return after.id ? after : before

  const said = fieldsOf(news)
  const merged: TrackedOrder = {
    // A payment told earlier stays when the board says nothing of it.
    ...before,
    ...after,
    id: after.id || before.id,
    pickup_no: after.pickup_no || before.pickup_no,
    source: after.source || before.source,
    status: typeof said.status === 'string' && said.status.trim() ? said.status : before.status,
    created_at: after.created_at ?? before.created_at,
    updated_at: after.updated_at ?? before.updated_at,
    items: Array.isArray(said.items) ? after.items : before.items,
  }
  // Old news about an order must not ask for its money again.
  if (before.payment_status === 'paid') merged.payment_status = 'paid'
  return merged
}

/** The watched order as the board shows it. */
export const findOnBoard = (watched: unknown, board: BoardSnapshot): OrderRecord | undefined =>
  listOf(board.orders).find((order) => isMyOrder(watched, order)) as OrderRecord | undefined

/** How many orders of the same store and day the kitchen has to do before this one of the board. */
export function ordersAhead(watched: unknown, mine: OrderRecord, board: BoardSnapshot): number {
  const placedAt = msOf(mine.created_at)
  const day = businessDay(mine.created_at)
  return listOf(board.orders).filter((value) => {
    const { status, created_at } = fieldsOf(value)
    return (
      (status === 'placed' || status === 'making') &&
      msOf(created_at) < placedAt &&
      storeOf(value) === storeOf(watched) &&
      businessDay(created_at) === day
    )
  }).length
}

/** Food that is brought to the customer is not called at the counter. */
export const isBrought = (source: unknown): source is 'delivery' | 'shipping' =>
  source === 'delivery' || source === 'shipping'

/** Who takes the money of an order that is paid online. */
export const providerOf = ({ payment_method: method }: Pick<OrderRecord, 'payment_method'>): Provider | null =>
  method === 'alipay' || method === 'wechat' ? method : null

export const isOver = ({ status }: Pick<OrderRecord, 'status'>): boolean => status === 'done' || status === 'cancelled'

/** The kitchen begins only with the payment: an order that it has worked on is paid, whoever told us or not. */
export const isUnpaid = (order: OrderRecord): boolean =>
  providerOf(order) !== null && order.payment_status !== 'paid' && !COOKED.includes(order.status ?? '')

/**
 * The server's time says nothing on a phone whose clock is wrong. But if the phone's own time is yet to come, the clock
 * has been put right since.
 */
const ageOf = ({ followed_at, created_at }: TrackedOrder, now: number): number =>
  now - (followed_at && followed_at <= now ? followed_at : msOf(created_at))

const KEPT_FOR_MS = 3 * 3_600_000

/** Whether an order kept on the phone is worth following again. */
export const isRecent = (order: TrackedOrder, now = Date.now()): boolean => ageOf(order, now) < KEPT_FOR_MS

/** By then the server has cancelled an order that nobody has paid. */
const UNPAID_FOR_MS = 30 * 60_000

/** Whether an order that the board lacks may still come, or come back. Only its age tells, so ask the board first. */
export const mayStillCome = (order: TrackedOrder, now = Date.now()): boolean =>
  !order.created_at || ageOf(order, now) < (isUnpaid(order) ? UNPAID_FOR_MS : KEPT_FOR_MS)

/** A guess at the wait, in minutes. */
export const etaMinutes = (ahead: number | null): number | null => (ahead === null ? null : Math.min(40, 4 + 3 * ahead))
