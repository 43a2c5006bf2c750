import type { FastifyInstance, FastifyRequest } from 'fastify'
import { bodyOf, memberOf, queryOf, Refusal } from '../../http'
import { type Cart, cartOf, clearCart, linesOf, setQty } from '../../ordering/carts'
import { keptFor, type World } from '../../world'

/** The number of the newest change that each run of an app has made. */
const newestOf = keptFor<World, Map<unknown, number>>(() => new Map())

export function addCart(app: FastifyInstance, world: World) {
  const find = (request: FastifyRequest, cid: unknown) => {
    if (typeof cid !== 'string' || !cid) throw new Refusal(400, '缺少 cid', 'BAD_CID')
    const member = memberOf(world, request)
    return { cart: cartOf(world, cid, member), guest: member && cartOf(world, cid, null) }
  }

  app.get('/api/cart', async (request) => {
    const { cart } = find(request, queryOf(request).cid)
    return { items: linesOf(world, cart) }
  })

  const change = (request: FastifyRequest, step: (cart: Cart) => void) => {
    const { cid, run, change: number } = bodyOf(request)
    const { cart, guest } = find(request, cid)
    const newest = newestOf(world)
    // A tap that comes late, or once more, must not bring back a dish that was ordered meanwhile. Older apps name none.
    const isOld = typeof number === 'number' && number <= (newest.get(run) ?? 0)
    if (!isOld) {
      // A guest's basket goes along with the sign-in; left here, it would be back after the sign-out.
      if (guest) clearCart(guest)
      step(cart)
      if (typeof number === 'number') newest.set(run, number)
    }
    return { items: linesOf(world, cart) }
  }

  app.post('/api/cart', async (request) => {
    const { id, qty } = bodyOf(request)
    return change(request, (cart) => setQty(world, cart, String(id), Number(qty)))
  })

  app.post('/api/cart/clear', async (request) => change(request, clearCart))
}
