import type { FastifyInstance, FastifyRequest } from 'fastify'
import { memberOf, paramsOf, Refusal } from '../../http'
import { pngOf } from '../../media/picture'
import { type Order, ordersOf } from '../../ordering/orders'
import type { World } from '../../world'
import { STORE_PHONE } from '../restaurant/support'

// The way from the kitchen to the door. The ride takes as long as an order stays "ready".

const RIDE_MS = 60_000
const WIDTH = 720
const HEIGHT = 400

type Point = readonly [x: number, y: number]

/** Kitchen first, door last; the rider goes along the streets. */
const ROUTE: Point[] = [
  [120, 300],
  [300, 300],
  [300, 140],
  [590, 140],
  [590, 90],
]
const STREETS_X = [120, 300, 440, 590]
const STREETS_Y = [90, 140, 230, 300]

const length = ([ax, ay]: Point, [bx, by]: Point) => Math.hypot(bx - ax, by - ay)
const legs = ROUTE.slice(1).map((to, index) => ({ from: ROUTE[index] as Point, to }))
const whole = legs.reduce((sum, { from, to }) => sum + length(from, to), 0)

/** Where the rider is after a share of the way. */
function riderAt(share: number): Point {
  let left = Math.min(1, Math.max(0, share)) * whole
  for (const { from, to } of legs) {
    const leg = length(from, to)
    if (left <= leg) return [from[0] + ((to[0] - from[0]) * left) / leg, from[1] + ((to[1] - from[1]) * left) / leg]
    left -= leg
  }
  return ROUTE[ROUTE.length - 1] as Point
}

/** How near a dot lies to the route, in dots. */
const offRoute = (x: number, y: number) =>
  Math.min(
    ...legs.map(({ from: [ax, ay], to: [bx, by] }) => {
      const nearX = Math.min(Math.max(x, Math.min(ax, bx)), Math.max(ax, bx))
      const nearY = Math.min(Math.max(y, Math.min(ay, by)), Math.max(ay, by))
      return Math.hypot(x - nearX, y - nearY)
    }),
  )

function mapWith(rider: Point): Buffer {
  /** The topmost first. */
  const marks = [
    { at: rider, colour: [47, 111, 214] },
    { at: ROUTE[ROUTE.length - 1] as Point, colour: [27, 36, 30] },
    { at: ROUTE[0] as Point, colour: [63, 157, 99] },
  ] as const
  return pngOf(WIDTH, HEIGHT, (x, y) => {
    for (const { at, colour } of marks) {
      const distance = length([x, y], at)
      if (distance < 13) return colour
      if (distance < 18) return [255, 255, 255]
    }
    if (offRoute(x, y) < 4) return [140, 178, 236]
    const street = STREETS_X.some((at) => Math.abs(x - at) < 11) || STREETS_Y.some((at) => Math.abs(y - at) < 11)
    return street ? [255, 255, 255] : [229, 235, 226]
  })
}

export function addDelivery(app: FastifyInstance, world: World) {
  const orders = ordersOf(world)

  /** Where someone lives is shown to them alone. */
  const orderIn = (request: FastifyRequest): Order => {
    const order = orders.all.find(({ id }) => id === paramsOf(request).id)
    const mine = order && order.memberId === (memberOf(world, request)?.id ?? null)
    if (!mine || order.fulfillment !== 'delivery') throw new Refusal(404, '没有这一单外卖', 'NO_SUCH_ORDER')
    return order
  }
  const shareOf = ({ status, updated_at }: Order) =>
    status === 'done'
      ? 1
      : status === 'ready'
        ? (world.now() - Date.parse(updated_at)) / (RIDE_MS * orders.delayFactor)
        : 0

  /** Null before the payment: nobody cooks yet, and no rider is called. */
  const trackOf = (order: Order) => {
    if (order.status === 'placed' && order.payment_status !== 'paid') return null
    const share = shareOf(order)
    const help = { store_phone: STORE_PHONE }
    if (order.status === 'cancelled') return { stage: 'cancelled', text: '这单取消了', ...help }
    if (order.status === 'done') return { stage: 'done', text: '送到了，趁热吃', ...help }
    if (order.status !== 'ready') {
      return { stage: order.status, text: '后厨正在做', detail: '做好马上叫骑手来取', ...help }
    }
    const metres = Math.round(((1 - share) * 2400) / 100) * 100
    return {
      stage: 'riding',
      text: '骑手在路上了',
      detail: metres > 0 ? `离你还有 ${metres >= 1000 ? `${metres / 1000} 公里` : `${metres} 米`}` : '到楼下了',
      has_map: true,
      at: world.now(),
      rider_name: '巴特尔',
      rider_tel: '13900000000',
      ...help,
    }
  }

  app.get('/api/delivery/:id', async (request) => ({ track: trackOf(orderIn(request)) }))

  app.get('/api/delivery/:id/map', async (request, reply) =>
    reply.type('image/png').send(mapWith(riderAt(shareOf(orderIn(request))))),
  )
}
