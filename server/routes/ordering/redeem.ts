import type { FastifyInstance } from 'fastify'
import { textOf } from '@/lib/shape'
import { bodyOf, Refusal, signedIn } from '../../http'
import { type Order, orderRecord, payOrder, placeOrder } from '../../ordering/orders'
import type { Member, World } from '../../world'

// Set meals that were bought as coupons elsewhere. This server has no list of them: it takes every
// number of twelve digits for a coupon that nobody has used, and its last digit for the meal.

const COUPON = /(?<!\d)\d{12}(?!\d)/g
const MEALS = ['set_naipi', 'set_chuanr']

export function addRedeem(app: FastifyInstance, world: World) {
  world.say('Make up coupons as you like: any 12 digits are one, good for one use')
  const used = new Set<string>()

  const cook = (member: Member, code: string): Order => {
    if (used.has(code)) throw new Refusal(409, '这张券用过了', 'COUPON_USED')
    const id = MEALS[Number(code.slice(-1)) % MEALS.length] ?? ''
    const order = placeOrder(world, member, '', {
      items: [{ id, qty: 1 }],
      source: 'douyin',
      payment_method: 'douyin',
      note: `[抖音券 ${code.slice(-4)}]`,
    })
    used.add(code)
    payOrder(world, order)
    return order
  }

  app.post('/api/douyin/self-redeem', async (request) => {
    const member = signedIn(world, request)
    const codes = new Set(textOf(bodyOf(request).raw).match(COUPON))
    if (!codes.size) throw new Refusal(400, '没找到券码，回抖音把整段复制过来', 'NO_COUPON')
    const orders: Order[] = []
    const failed: { code: string; error: string }[] = []
    for (const code of codes) {
      try {
        orders.push(cook(member, code))
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
        failed.push({ code, error: error.message })
      }
    }
    return { orders: orders.map(orderRecord), failed }
  })
}
