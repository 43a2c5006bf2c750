import type { FastifyInstance } from 'fastify'
import { toQR } from 'toqr'
import { paramsOf, Refusal } from '../../http'
import { pngOf } from '../../media/picture'
import { type Order, ordersOf } from '../../ordering/orders'
import type { World } from '../../world'

// Meals to take away wait in the locker at the back door.

const DOT = 10
/** White around the code, without which no reader finds it. */
const MARGIN = 4

const codeOf = ({ pickup_no }: Order) => String(1000 + ((Number(pickup_no) * 7919) % 9000))

/** Where a packed meal waits; null for one that is handed over the counter. */
export const lockerOf = (order: Order) =>
  order.status === 'ready' && order.fulfillment === 'takeout'
    ? { kind: 'code', code: codeOf(order), url: `/api/orders/${order.id}/locker` }
    : null

export function addLocker(app: FastifyInstance, world: World) {
  app.get('/api/orders/:id/locker.png', async (request, reply) => {
    const order = ordersOf(world).all.find(({ id }) => id === paramsOf(request).id)
    if (!order || !lockerOf(order)) throw new Refusal(404, '柜子里没有这一单', 'NOT_IN_LOCKER')
    const dots = toQR(`LANHE-LOCKER:${order.pickup_no}:${codeOf(order)}`)
    const size = Math.sqrt(dots.length)
    const side = (size + 2 * MARGIN) * DOT
    const picture = pngOf(side, side, (x, y) => {
      const [column, row] = [Math.floor(x / DOT) - MARGIN, Math.floor(y / DOT) - MARGIN]
      const inside = column >= 0 && row >= 0 && column < size && row < size
      return inside && dots[row * size + column] ? [0, 0, 0] : [255, 255, 255]
    })
    return reply.type('image/png').send(picture)
  })
}
