import type { FastifyInstance } from 'fastify'
import { signedIn } from '../../http'
import { cartOf, clearCart } from '../../ordering/carts'
import { ordersOf } from '../../ordering/orders'
import type { World } from '../../world'

export function addDeletion(app: FastifyInstance, world: World) {
  /** What the domains keep for a member goes with the member. Orders stay for the books, as nobody's. */
  app.post('/api/me/delete', async (request) => {
    const member = signedIn(world, request)
    for (const order of ordersOf(world).all) {
      if (order.memberId === member.id) Object.assign(order, { memberId: null, delivery: undefined, note: '' })
    }
    for (const [token, id] of world.sessions) if (id === member.id) world.sessions.delete(token)
    clearCart(cartOf(world, '', member))
    world.members.delete(member.id)
    world.deletedMembers++
    return { ok: true }
  })
}
