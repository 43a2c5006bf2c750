import type { CreateOrder, OrderDelivery } from '@/api/orders'
import { type DineMode, isSentOut } from '@/constants/dineMode'
import { randomPart, timePart } from '@/lib/ids'
import { isMobile } from '@/lib/mobileNumber'
import { type CartLine, canonPayload, type DeliveryInfo } from '@/services/ordering/cartItems'
import type { Provider } from '@/services/ordering/payment'

// An order as it is sent, and the key that makes sure it is made once.

export type PaymentMethod = 'pay_at_store' | Provider
export type PartySize = number | '7+'

/** What the cart screen shows at the moment of the press. */
export interface CheckoutSnapshot {
  lines: CartLine[]
  dineMode: DineMode
  partySize: PartySize | null
  /** "HH:MM", or "" for as soon as possible. */
  reserveAt: string
  noteText: string
  deliveryInfo: DeliveryInfo | null
  paymentMethod: PaymentMethod
  /** Every dish costs 0. */
  allFree: boolean
  /** In yuan, as last shown; null before any sum could be shown. */
  payable: number | null
  usingPoints: boolean
  /** The server has told which ways to pay online are open. */
  waysKnown: boolean
  /** Whether the chosen way of paying online works. */
  onlineOk: boolean
}

/** The fields stand in the order in which they are hashed. */
export interface OrderPayload {
  expectedTotalCents: number | null
  usePoints: boolean
  items: CreateOrder['items']
  source: string
  note: string
  paymentMethod: PaymentMethod
  fulfillment: DineMode
  delivery: OrderDelivery | null
}

/** Someone to ask for, a number to call and a door to bring it to. */
export const isDeliverable = (info: DeliveryInfo | null): info is DeliveryInfo =>
  Boolean(info?.contact && isMobile(info.phone) && info.address)

/** What the kitchen reads on the ticket. */
function noteOf({ dineMode, partySize, reserveAt, noteText }: CheckoutSnapshot, to: OrderDelivery | null): string {
  const mode = {
    delivery: `外卖送：${to?.address}｜收货人：${to?.contact}｜电话：${to?.phone}`,
    shipping: `快递寄：${to?.address}｜收件人：${to?.contact}｜电话：${to?.phone}`,
    takeout: reserveAt ? `[外带·预约${reserveAt}]` : '[外带]',
    dine_in: `[堂食·${partySize}人]`,
  }[dineMode]
  return noteText.trim() ? `${mode}｜备注：${noteText.trim()}` : mode
}

export function orderPayload(
  checkout: CheckoutSnapshot,
  savedOpts: (id: string) => Record<string, string> | null,
): OrderPayload {
  const { lines, dineMode, deliveryInfo, payable, usingPoints, paymentMethod } = checkout
  const sentOut = isSentOut(dineMode)
  const delivery =
    sentOut && deliveryInfo
      ? { contact: deliveryInfo.contact, phone: deliveryInfo.phone, address: deliveryInfo.address }
      : null
  return {
    expectedTotalCents: payable === null ? null : Math.round(payable * 100),
    usePoints: usingPoints,
    items: lines.map(({ id, qty }) => {
      const opts = savedOpts(id)
      return { id, qty, ...(opts && { opts }) }
    }),
    source: sentOut ? dineMode : 'app_menu',
    note: noteOf(checkout, delivery),
    paymentMethod,
    fulfillment: dineMode,
    delivery,
  }
}

/**
 * What the kitchen and the rider read: the dishes with their options, and the note, which names the way of dining, the
 * people, the time and the door. How it is paid may differ.
 */
export const ticketOf = ({ items, note }: OrderPayload): string =>
  JSON.stringify([note, ...items.map(({ id, qty, opts }) => JSON.stringify([id, qty, opts])).sort()])

/** 32-bit FNV-1a over UTF-16 units. */
export function hashText(text: string): string {
  let hash = 2166136261
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619)
  return (hash >>> 0).toString(16).padStart(8, '0')
}

/** The same for the same order, in whatever order its dishes stand. */
export const payloadHash = (payload: OrderPayload): string => hashText(JSON.stringify(canonPayload(payload)))

export const newNonce = (now: number): string => timePart(now) + randomPart(6)

export const idempotencyKey = (owner: string, payload: OrderPayload, nonce: string): string =>
  `ord-${owner}-${payloadHash(payload)}-${nonce}`
