import type { FastifyInstance, FastifyRequest } from 'fastify'
import { dineModeOf } from '@/constants/dineMode'
import { fieldsOf, listOf, numberOf, textOf } from '@/lib/shape'
import { bodyOf, memberOf, paramsOf, Refusal, signedIn } from '../../http'
import {
  findByKey,
  type NewOrder,
  type Order,
  orderRecord,
  ordersOf,
  type PaymentAttempt,
  payOrder,
  placeOrder,
  STORE_ID,
  weeklyCouponOf,
} from '../../ordering/orders'
import type { World } from '../../world'
import { lockerOf } from './locker'

const PAYS = { alipay: { available: true }, wechat: { available: true } }

function newOrderOf(body: Record<string, unknown>): NewOrder {
  const expected = numberOf(body.expected_total_cents)
  return {
    items: listOf(body.items).map((item) => {
      const { id, qty, opts } = fieldsOf(item)
      return { id: textOf(id), qty: numberOf(qty) ?? 0, opts }
    }),
    source: textOf(body.source),
    fulfillment: dineModeOf(body.fulfillment) ?? undefined,
    note: textOf(body.note),
    payment_method: textOf(body.payment_method) || undefined,
    use_points: body.use_points === true,
    delivery: body.delivery ? fieldsOf(body.delivery) : undefined,
    expected_total_cents: expected ?? undefined,
  }
}

const keyIn = (request: FastifyRequest) => textOf(request.headers['idempotency-key'])

export function addOrders(app: FastifyInstance, world: World) {
  const orders = ordersOf(world)
  app.addHook('onClose', async () => {
    orders.stopped = true
  })

  const orderIn = (request: FastifyRequest): Order => {
    const order = orders.all.find(({ id }) => id === paramsOf(request).id)
    if (!order) throw new Refusal(404, '没有这一单', 'NO_SUCH_ORDER')
    return order
  }
  const ownOrderIn = (request: FastifyRequest): Order => {
    const member = signedIn(world, request)
    const order = orderIn(request)
    if (order.memberId !== member.id) throw new Refusal(404, '没有这一单', 'NO_SUCH_ORDER')
    return order
  }
  const attemptIn = (request: FastifyRequest): { order: Order; attempt: PaymentAttempt } => {
    const order = ownOrderIn(request)
    const attempt = order.attempts.find(({ id }) => id === paramsOf(request).attempt)
    if (!attempt) throw new Refusal(404, '没有这笔付款', 'NO_SUCH_ATTEMPT')
    return { order, attempt }
  }

  app.post('/api/orders', async (request) =>
    orderRecord(placeOrder(world, memberOf(world, request), keyIn(request), newOrderOf(bodyOf(request)))),
  )

  app.get('/api/orders/by-key/:key', async (request) => {
    const order = findByKey(world, memberOf(world, request), paramsOf(request).key ?? '')
    return order ? { found: true, order: orderRecord(order) } : { found: false }
  })

  app.get('/api/my/orders', async (request) => {
    const member = signedIn(world, request)
    const own = orders.all.filter(({ memberId }) => memberId === member.id)
    return { orders: own.map(orderRecord).reverse() }
  })

  /** For whoever holds the order's id: how far it is, and the locker that a packed meal waits in. */
  app.get('/api/orders/:id/public', async (request) => {
    const order = orderIn(request)
    const { id, pickup_no, status } = order
    return { id, pickup_no, status, locker: lockerOf(order) }
  })

  app.get('/api/coupon/weekly', async (request) => weeklyCouponOf(world, signedIn(world, request)))

  app.get('/api/order-payments/availability', async () => ({
    enabled: true,
    sandbox: true,
    store_id: STORE_ID,
    // Parcels are sold by the head office.
    sellers: { [STORE_ID]: PAYS, hq: PAYS },
  }))

  app.post('/api/orders/:id/payment-attempts', async (request) => {
    const order = ownOrderIn(request)
    const key = keyIn(request)
    const { provider } = bodyOf(request)
    if (provider !== 'alipay' && provider !== 'wechat') throw new Refusal(400, '不认识这种付款方式', 'BAD_PROVIDER')
    const known = order.attempts.find((attempt) => attempt.status === 'succeeded' || attempt.key === key)
    if (known) return { attempt: known }
    if (order.status === 'cancelled') throw new Refusal(409, '这一单已经取消了', 'CANCELLED')
    const attempt: PaymentAttempt = {
      id: world.newId('pay'),
      key,
      provider,
      status: order.payment_status === 'paid' ? 'succeeded' : 'pending',
      app_payload: { mode: 'sandbox' },
    }
    order.attempts.push(attempt)
    return { attempt }
  })

  app.post('/api/orders/:id/payment-attempts/:attempt/sync', async (request) => ({
    attempt: attemptIn(request).attempt,
  }))

  app.post('/api/orders/:id/payment-attempts/:attempt/sandbox-complete', async (request) => {
    const { order, attempt } = attemptIn(request)
    if (attempt.status === 'pending') {
      attempt.status = bodyOf(request).outcome === 'failed' || order.status === 'cancelled' ? 'failed' : 'succeeded'
      if (attempt.status === 'succeeded') payOrder(world, order)
    }
    return { attempt }
  })
}
