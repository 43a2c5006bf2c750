import type { FastifyInstance, FastifyRequest } from 'fastify'
import { bodyOf, memberOf, queryOf, Refusal } from '../../http'
import { cartOf, clearCart, linesOf, setQty } from '../../ordering/carts'
import type { World } from '../../world'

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

  app.post('/api/cart', async (request) => {
    const { cid, id, qty } = bodyOf(request)
    const { cart, guest } = find(request, cid)
    // A guest's basket goes along with the sign-in; left here, it would be back after the sign-out.
    if (guest) clearCart(guest)
    setQty(world, cart, String(id), Number(qty))
    return { items: linesOf(world, cart) }
  })

  app.post('/api/cart/clear', async (request) => {
    const { cart, guest } = find(request, bodyOf(request).cid)
    if (guest) clearCart(guest)
    clearCart(cart)
    return { items: [] }
  })
}
