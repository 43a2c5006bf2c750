import { isSentOut } from '@/constants/dineMode'
import { toTheCent } from '@/lib/money'
import { Refusal } from '../../http'
import { clearCart, linesOf, setQty } from '../../ordering/carts'
import { menuOf } from '../../ordering/menu'
import { orderRecord, ordersOf, placeOrder, priceOf } from '../../ordering/orders'
import type { Dish } from '../../seed/menu'
import { TASTE } from '../formula'
import {
  type Action,
  type Answer,
  type Asked,
  action,
  aside,
  type Intent,
  joined,
  say,
  signInFirst,
  when,
} from '../reply'
import { countText, hearWishes } from '../wishes'
import { choicesCard, isMeal, pickDishes, priceFor, TASTE_LINE, tellOfDishes, yuan } from './menu'

// From the first dish to the order. The basket changes at once.

/** What this guest would pay for the basket as it is. */
function billOf({ world, cart, member }: Asked) {
  const priced = linesOf(world, cart).map((line) => ({ ...line, price: line.price ?? 0 }))
  const { cents, gifts } = priceOf(world, member, priced, cart.mode, false)
  return { total: cents / 100, hasGift: gifts.length > 0 }
}

/** The basket's card knows of no gift, so the line says why its sum is the smaller one. */
function tellTotal(asked: Asked): string {
  const { total, hasGift } = billOf(asked)
  return `${hasGift ? '减去薯条的优惠，' : ''}${asked.member ? '会员价' : '现在'}一共 ${yuan(total)}。`
}

/** The basket's card has list prices: the phone works out a member's price itself. */
function basketCard(asked: Asked, title = '篮子里现在有'): Action {
  const items = linesOf(asked.world, asked.cart)
  const total = toTheCent(items.reduce((sum, line) => sum + (line.price ?? 0) * line.qty, 0))
  return action(asked, 'cart.updated', { title, items, total })
}

/** The checkout and order cards show the server's sums as they come, so they are what is paid. */
const linesAsPaid = (asked: Asked) =>
  linesOf(asked.world, asked.cart).map((line) => ({
    ...line,
    ...(line.price !== null && { line_total: toTheCent(priceFor(asked, line.id, line.price) * line.qty) }),
  }))

function checkoutCard(asked: Asked): Action {
  const { total, hasGift } = billOf(asked)
  const items = linesAsPaid(asked)
  return action(asked, 'checkout.open', { items, total, ...(hasGift && { total_text: `¥${total}（薯条已优惠）` }) })
}

/** Does what the text wishes of the basket, and tells what has become of it. */
export function changeBasket(asked: Asked, heard = hearWishes(asked)): Answer | null {
  const { world, cart } = asked
  if (!heard) return null
  const { basket, problems, mode, pays, hasTaste, skipped, spokenOf } = heard
  const { dishes } = menuOf(world)
  const had = new Map(cart.quantities)
  for (const id of [...had.keys(), ...basket.keys()]) setQty(world, cart, id, basket.get(id) ?? 0)
  if (mode) cart.mode = mode.mode

  const now = cart.quantities
  const grown = (id: string) => (now.get(id) ?? 0) - (had.get(id) ?? 0)
  const changed = dishes.filter(({ id }) => grown(id))
  const isSkipped = ({ id }: Dish) => skipped.includes(id) && !had.has(id) && !now.has(id)
  const open = changed.length ? pickDishes(asked, dishes.filter(isSkipped)) : []
  const lines = [
    ...changed.map(({ id, name }) => {
      if (grown(id) > 0) return `${countText(grown(id))}份${name}，放篮子里。`
      return `${name}${now.has(id) ? `留${countText(now.get(id) ?? 0)}份` : '拿出来了'}。`
    }),
    ...problems.map((problem) => problem.replace(/[^？]$/, '$&。')),
    open.length > 0 && `${open.map(({ name }) => name).join('、')}没听准，要就点一下。`,
    mode ? mode.line : '',
    hasTaste && TASTE_LINE,
  ]
  const left = [...now.keys()].filter(grown)
  if (!changed.length && problems.length && spokenOf[1]) open.push(...dishes.filter(({ id }) => spokenOf.includes(id)))
  const more = {
    fulfillment_mode: mode && cart.mode,
    spokenOf: left.length ? left : spokenOf,
    actions: open.length ? [choicesCard(asked, '哪样？', open)] : [],
  }
  if (pays && !problems.length && !open.length)
    return joined(say('order', lines, more), pays === '!' ? order(asked) : checkout(asked))
  if (!lines.some(Boolean)) return { ...tellBasket(asked), ...more }
  if (!changed.length || !now.size) return say('order', lines, more)
  const added = changed.some(({ id }) => grown(id) > 0)
  return say('order', [...lines, aside(asked, tellTotal(asked))], {
    ...more,
    actions: [basketCard(asked, added ? '篮子里又添了点' : '篮子里还有'), ...more.actions],
    react: added ? 'happy' : undefined,
  })
}

/** What the guest paid for last, as far as the kitchen still has it. Asking twice adds it only once. */
function sameAgain(asked: Asked): Answer {
  const { world, member, cart } = asked
  if (!member) return signInFirst(asked, '登录了我才知道你上回吃的啥。')
  const last = ordersOf(world).all.findLast((one) => one.memberId === member.id && one.payment_status === 'paid')
  if (!last) return say('order', ['你还没在我这儿点过呢。', '想吃啥？说个菜名就行。'])
  const wishes = last.items.map(({ id, name, qty }) => {
    return `${name.replace(/（.*/, '')}${Math.max(qty, cart.quantities.get(id) ?? 0)}份就够了`
  })
  return joined(say('order', ['照上回的来。']), changeBasket({ ...asked, text: wishes.join('，') }))
}

const tellTaste: Intent = (asked) =>
  say('order', [TASTE_LINE], { actions: asked.cart.quantities.size ? [basketCard(asked)] : [] })

function checkout(asked: Asked): Answer {
  if (!asked.cart.quantities.size) return say('checkout', ['篮子还空着，先挑点啥？'], { nav: 'Menu' })
  return say('checkout', [tellTotal(asked), aside(asked, '你核对一下，没错就去付。')], {
    actions: [checkoutCard(asked)],
  })
}

/** Payment stays with the guest, on the pickup screen. */
function order(asked: Asked): Answer {
  const { world, cart, member } = asked
  const items = linesOf(world, cart)
  if (!items.length) return checkout(asked)
  if (isSentOut(cart.mode)) {
    return say('checkout', ['要送的话，还没有地址。', '去篮子里填好，在那儿下单。'], { actions: [checkoutCard(asked)] })
  }
  try {
    const wanted = { items, payment_method: 'wechat', fulfillment: cart.mode }
    const placed = placeOrder(world, member, world.newId('chat-'), wanted)
    const record = orderRecord(placed)
    const card = { order: { ...record, items: linesAsPaid(asked) }, total: placed.amount_cents / 100 }
    clearCart(cart)
    return say('placed', [`取餐号 ${placed.pickup_no}。`, '你去付一下，厨房就动手。'], {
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

function tellBasket(asked: Asked): Answer {
  const items = linesOf(asked.world, asked.cart)
  if (!items.length) return say('cart', ['篮子是空的。'])
  const listed = items.map(({ name, qty }) => `${countText(qty)}份${name}`).join('、')
  return say('cart', [`篮子里有${listed}。`, tellTotal(asked)], { actions: [basketCard(asked)] })
}

function watchOrder(asked: Asked): Answer {
  const { world, member } = asked
  const cooking = ordersOf(world).all.filter(
    ({ memberId, status }) => memberId === member?.id && (status === 'placed' || status === 'making'),
  )
  const latest = cooking.at(-1)
  if (!latest) return say('watch', ['你现在没有在做的单。'])
  const notice = { event: 'order.watch', title: `取餐号 ${latest.pickup_no}`, order: orderRecord(latest) }
  return say('watch', ['我盯着厨房呢。'], { actions: [action(asked, 'notice', notice)] })
}

export const BASKET: Intent[] = [
  // The words that the coupon's card teaches; the price comes off at the checkout.
  when(/^用[一1] ?元薯条/, (asked) => changeBasket({ ...asked, text: '来一份薯条' })),
  (asked) => changeBasket(asked),
  when(/(?<![不别][是要]?)(老样子|跟上次一样)/, sameAgain),
  tellOfDishes,
  when(TASTE, tellTaste),
  // Words of a deed in a clause that wasn't understood.
  when(/下单/, () => say('checkout', ['这单还没下。', '想下就说「确认下单」。'])),
  when(/(?<![不别没].?)(买单|结账|付钱|付款)/, (asked) => asked.cart.quantities.size > 0 && checkout(asked)),
  when(/篮子|购物车|清空|点了(啥|什么|哪些)/, tellBasket),
  when(/(做好|出餐)了?就?(提醒|叫|喊|告诉)我|帮我盯/, watchOrder),
]

/** For a question that names no dish: what the basket costs, or else the menu. */
const tellPrices: Intent = (asked) => {
  if (asked.cart.quantities.size && !/便宜|贵|人均/.test(asked.text)) return tellBasket(asked)
  const priceOfDish = ({ id, price }: Dish) => priceFor(asked, id, price ?? 0)
  const dishes = menuOf(asked.world)
    .dishes.filter((dish) => isMeal(dish) && dish.available !== false && dish.price !== null)
    .sort((one, other) => priceOfDish(one) - priceOfDish(other))
  const [cheapest] = dishes
  const dearest = dishes.at(-1)
  if (!cheapest || !dearest) return null
  const range = `${asked.member ? '会员价' : ''}一份从 ${yuan(priceOfDish(cheapest))}到 ${yuan(priceOfDish(dearest))}。`
  return say('dish', [range], { actions: [choicesCard(asked, '从便宜的看起', dishes.slice(0, 4))] })
}

/** A card or a voucher has a price too, so this comes after the pages. */
export const askPrices = when(
  /多少钱|共多少(?!\p{L})|价[格钱位]|贵不贵|贵吗|便宜|人均|怎么卖|how much|price/iu,
  tellPrices,
)
