import { PLACES_ORDER, placesOrder } from '@/companion/language/placesOrder'
import { type DineMode, isSentOut } from '@/constants/dineMode'
import { toTheCent } from '@/lib/money'
import { Refusal } from '../../http'
import { type Cart, clashLine, clearCart, linesOf } from '../../ordering/carts'
import { menuOf, priceFor } from '../../ordering/menu'
import { orderRecord, ordersOf, placeOrder, priceOf } from '../../ordering/orders'
import { keptFor } from '../../world'
import { type Action, type Answer, type Asked, action, aside, say, signInFirst } from '../reply'
import { yuan } from './menu'

// The bill, and the order. Both say how the meal is to be had, so that a wrong way is noticed in time.

/** What this guest would pay for the basket as it is. */
function billOf({ world, cart, member }: Asked) {
  const priced = linesOf(world, cart).map((line) => ({ ...line, price: line.price ?? 0 }))
  const { cents, gifts } = priceOf(world, member, priced, cart.mode, false)
  return { total: cents / 100, hasGift: gifts.length > 0 }
}

/** A gift makes the sum smaller than the prices on the menu, so the line says why. */
export function tellTotal(asked: Asked): string {
  const { total, hasGift } = billOf(asked)
  return `${hasGift ? '减去薯条的优惠，' : ''}${asked.member ? '会员价' : '现在'}一共 ${yuan(total)}。`
}

/** The checkout and order cards show the server's sums as they come, so they are what is paid. */
const linesAsPaid = (asked: Asked) =>
  linesOf(asked.world, asked.cart).map((line) => ({
    ...line,
    ...(line.price !== null && { line_total: toTheCent(priceFor(asked, line.id, line.price) * line.qty) }),
  }))

const HOW: Record<DineMode, string> = {
  dine_in: '在店里吃',
  takeout: '打包带走',
  delivery: '外卖送到家',
  shipping: '快递寄到家',
}

export function cardBill(asked: Asked) {
  const { total, hasGift } = billOf(asked)
  return { items: linesAsPaid(asked), total, ...(hasGift && { total_text: `¥${total}（薯条已优惠）` }) }
}

const checkoutCard = (asked: Asked): Action => action(asked, 'checkout.open', cardBill(asked))

const cardOf = keptFor<object, { card?: Action }>(() => ({}))

/** It comes with each bill, since an answer may get lost. It stays the same card, which the phone hears once. */
export function addressCard(asked: Asked, prefill: NonNullable<Cart['address']>): Action {
  const kept = cardOf(prefill)
  kept.card ??= action(asked, 'delivery.prefill', { prefill })
  return kept.card
}

/** The order that was placed last, until it is ready. */
export const cookingFor = ({ world, member }: Asked) =>
  ordersOf(world).all.findLast(
    ({ memberId, status }) => memberId === member?.id && (status === 'placed' || status === 'making'),
  )

export const unpaidFor = ({ world, member }: Asked) =>
  member &&
  ordersOf(world).all.findLast(
    ({ memberId, status, payment_status }) =>
      memberId === member.id && status === 'placed' && payment_status === 'unpaid',
  )

/** An allergy may be told when the dish is in the basket already. */
function tellClashes({ world, cart }: Asked): string[] {
  const lines = menuOf(world).dishes.flatMap((dish) => (cart.quantities.has(dish.id) && clashLine(dish, cart)) || [])
  return lines.length ? [...lines.map((line) => `${line}。`), '不要就跟我说去掉，要留就去篮子里下单。'] : []
}

/** Who spoke of ordering, but not plainly, learns that nothing was ordered. */
export function checkout(asked: Asked): Answer {
  const { cart, text } = asked
  const speaksOfOrder = PLACES_ORDER.test(text.replace(/买单|结账/g, ''))
  if (!cart.quantities.size) {
    const unpaid = unpaidFor(asked)
    const placed = unpaid ?? cookingFor(asked)
    if (unpaid && !speaksOfOrder) {
      const nav = { route: 'Pickup', params: { order: orderRecord(unpaid) } }
      const lines = [`取餐号 ${unpaid.pickup_no} 还没付款。`, '去付一下，厨房就动手。']
      return say('checkout', lines, { nav: asked.mayBeInDanger ? undefined : nav })
    }
    if (!speaksOfOrder || (!placed && placesOrder(text)))
      return say('checkout', ['篮子还空着，先挑点啥？'], { nav: asked.mayBeInDanger ? undefined : 'Menu' })
    if (unpaid) return say('checkout', ['上一单已经下了，还没付款。', '说「付款」，我带你去付。'])
    if (placed) return say('checkout', ['上一单已经下了，进度在取餐页。', '要改要退，找店里的人。'])
    return say('checkout', ['篮子还空着，先挑点啥？', '点好了就说「确认下单」。'])
  }
  cart.wasToLeave = false
  const bill = tellTotal(asked).replace('。', `，${HOW[cart.mode]}。`)
  const clashes = tellClashes(asked)
  const isFree = billOf(asked).total === 0
  const next = speaksOfOrder || isFree ? '想下就说「确认下单」。' : aside(asked, '你核对一下，没错就去付。')
  const lines = [speaksOfOrder && '这单还没下。', bill, ...(clashes.length ? clashes : [next])]
  return say('checkout', lines, {
    actions: [checkoutCard(asked), ...(isSentOut(cart.mode) && cart.address ? [addressCard(asked, cart.address)] : [])],
  })
}

/** Payment stays with the guest, on the pickup screen. */
export function order(asked: Asked): Answer {
  const { world, cart, member, phone } = asked
  const items = linesOf(world, cart)
  if (!items.length || tellClashes(asked).length || (cart.mode === 'dine_in' && cart.wasToLeave)) return checkout(asked)
  if (isSentOut(cart.mode)) {
    return say('checkout', ['这单还没下。', '先核对地址，再去篮子里下单。'], {
      actions: [cart.address ? addressCard(asked, cart.address) : checkoutCard(asked)],
    })
  }
  if (phone.basketHasExtras) {
    const lines = ['这单还没下。', '你选的口味和备注在篮子里，去那儿按一下，就连它们一起下单。']
    return say('checkout', lines, { actions: [checkoutCard(asked)] })
  }
  try {
    const wanted = { items, payment_method: 'wechat', fulfillment: cart.mode }
    const placed = placeOrder(world, member, world.newId('chat-'), wanted)
    const record = orderRecord(placed)
    const card = { order: { ...record, items: linesAsPaid(asked) }, total: placed.amount_cents / 100 }
    clearCart(cart)
    const payment = placed.amount_cents > 0 ? '你去付一下' : '不用付钱'
    return say('placed', [`取餐号 ${placed.pickup_no}，${HOW[placed.fulfillment]}。`, `${payment}，厨房就动手。`], {
      order: record,
      actions: [action(asked, 'order.created', card)],
      react: 'happy',
    })
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    const line = `${error.message}。`
    return error.code === 'AUTH_REQUIRED' ? signInFirst(asked, line) : say('refused', [line])
  }
}
