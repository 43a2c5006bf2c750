import type { DineMode } from '@/constants/dineMode'
import { isFields, reshaped, textOf } from '@/lib/shape'
import { req, segment, sent } from './request'
import { trackOrder } from './track'

/** An order as the server gives it, in replies, on the pickup board and in the companion's answers. */
export interface OrderRecord {
  id?: string
  pickup_no?: string
  store_id?: string
  source?: string
  status?: string
  created_at?: string | number | null
  updated_at?: string | number | null
  items?: { id?: string; name?: string; emoji?: string; qty?: number }[]
  payment_method?: string
  payment_status?: string
  amount_cents?: number
}

/** The pickup board, read once or sent by the live feed. */
export interface BoardSnapshot {
  type?: 'board'
  orders?: OrderRecord[]
}

export interface OrderDelivery {
  contact: string
  phone: string
  address: string
}

export interface CreateOrder {
  items: { id: string; qty: number; opts?: Record<string, string> }[]
  source?: string
  note?: string
  paymentMethod?: string
  /** The same key twice makes one order. */
  idempotencyKey?: string
  delivery?: OrderDelivery | null
  fulfillment?: DineMode
  expectedTotalCents?: number | null
  usePoints?: boolean
  /** The sign-in that the order is made for, whoever is signed in by now; null or "" makes a guest's order. */
  token?: string | null
}

export interface PaymentAttempt {
  id: string
  /** "pending" when absent. */
  status?: string
  app_payload?: { mode?: string; orderStr?: string } & Record<string, unknown>
}

export interface OrderPaymentAvailability {
  enabled?: boolean
  sandbox?: boolean
  store_id?: string
  sellers?: Record<string, { alipay?: { available?: boolean }; wechat?: { available?: boolean } }>
}

export interface DeliveryTrack {
  stage?: string
  text?: string
  detail?: string
  has_map?: boolean
  at?: string | number
  rider_tel?: string
  rider_name?: string
  store_phone?: string
  wecom_url?: string
}

export interface LockerInfo {
  /** "tail": the locker opens with the last four digits of the customer's phone number. */
  kind?: string
  code?: string
  url?: string
}

export interface DouyinRedeemResult {
  orders?: OrderRecord[]
  failed?: unknown[]
}

export type SandboxOutcome = 'succeeded' | 'failed'

export const fetchBoard = () => req<BoardSnapshot>('/api/board')

export function createOrder(order: CreateOrder): Promise<OrderRecord> {
  const headers: Record<string, string> = {}
  if (order.idempotencyKey) headers['Idempotency-Key'] = order.idempotencyKey
  if (order.token !== undefined) headers['x-token'] = order.token ?? ''
  const { expectedTotalCents } = order
  const request = sent('POST', {
    items: order.items,
    source: order.source || 'app_menu',
    note: order.note ?? '',
    payment_method: order.paymentMethod || 'pay_at_store',
    use_points: order.usePoints === true || undefined,
    fulfillment: order.fulfillment || undefined,
    delivery: order.delivery ?? undefined,
    expected_total_cents: Number.isFinite(expectedTotalCents) ? expectedTotalCents : undefined,
  })
  return trackOrder(order, req<OrderRecord>('/api/orders', { ...request, headers }))
}

/** Whether an order sent with this key has arrived. */
export const fetchOrderByKey = async (key: string) =>
  req<{ found?: boolean; order?: OrderRecord | null }>(`/api/orders/by-key/${segment(key)}`)

export const fetchOrderPaymentAvailability = () => req<OrderPaymentAvailability>('/api/order-payments/availability')

type AttemptReply = { attempt?: PaymentAttempt }

const attempts = (orderId: string) => `/api/orders/${segment(orderId)}/payment-attempts`

export const createOrderPayment = async (payment: { orderId: string; provider: string; idempotencyKey: string }) =>
  req<AttemptReply>(attempts(payment.orderId), {
    ...sent('POST', { provider: payment.provider, channel: 'app' }),
    headers: { 'Idempotency-Key': payment.idempotencyKey },
  })

export const syncOrderPayment = async (orderId: string, attemptId: string) =>
  req<AttemptReply>(`${attempts(orderId)}/${segment(attemptId)}/sync`, sent('POST'))

export const completeSandboxOrderPayment = async (
  orderId: string,
  attemptId: string,
  outcome: SandboxOutcome = 'succeeded',
) => req<AttemptReply>(`${attempts(orderId)}/${segment(attemptId)}/sandbox-complete`, sent('POST', { outcome }))

/** A record whose named fields are texts; null for what is no record. */
const withTexts = (value: unknown, ...names: string[]) =>
  isFields(value) ? reshaped(value, Object.fromEntries(names.map((name) => [name, textOf]))) : null

export async function fetchOrderPublic(orderId: string): Promise<{ status: string; locker: LockerInfo | null }> {
  const { status, locker } = await req(`/api/orders/${segment(orderId)}/public`)
  return { status: textOf(status), locker: withTexts(locker, 'kind', 'code', 'url') }
}

export async function fetchDeliveryTrack(orderId: string): Promise<{ track: DeliveryTrack | null }> {
  const { track } = await req(`/api/delivery/${segment(orderId)}`)
  return {
    track: withTexts(track, 'stage', 'text', 'detail', 'at', 'rider_tel', 'rider_name', 'store_phone', 'wecom_url'),
  }
}

export const checkDeliveryRange = (address: string) =>
  req<{ ok?: boolean; reason?: string }>('/api/delivery/check', sent('POST', { address }))

export const parseDeliveryRemote = (text: string, current: OrderDelivery) =>
  req<{ ok?: boolean; contact?: string; phone?: string; address?: string }>(
    '/api/delivery/parse',
    sent('POST', { text, current }),
  )

/** `raw` is the coupon text as it was pasted. */
export const douyinSelfRedeem = ({ raw }: { raw: string }) =>
  req<DouyinRedeemResult>('/api/douyin/self-redeem', { ...sent('POST', { raw }), timeoutMs: 30_000 })
