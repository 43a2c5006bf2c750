import { cleanUtterance } from '@/companion/language/orderTalk'
import { toTheCent } from '@/lib/money'
import { Refusal } from '../../http'
import { clearCart, linesOf, setQty } from '../../ordering/carts'
import { menuOf } from '../../ordering/menu'
import { orderRecord, ordersOf, placeOrder, priceOf } from '../../ordering/orders'
import type { Dish } from '../../seed/menu'
import { type Action, type Answer, type Asked, action, aside, type Intent, say, signInFirst, when } from '../reply'
import { countText, dishesIn, leavesDishOut, readWishes, type Wish, withPlainCorrections } from '../wishes'
import { choicesCard, isMeal, priceFor, TASTE, TASTE_LINE, tellOfDishes, yuan } from './menu'

// From the first dish to the order. The basket changes at once.

/** What this guest would pay for the basket as it is. */
function billOf({ world, cart, member }: Asked) {
  const priced = linesOf(world, cart).map((line) => ({ ...line, price: line.price ?? 0 }))
  const { cents, gifts } = priceOf(world, member, priced, 'dine_in', false)
  return { total: cents / 100, hasGift: gifts.length > 0 }
}

/** The basket's card knows of no gift, so the line says why its sum is the smaller one. */
function tellTotal(asked: Asked): string {
  const { total, hasGift } = billOf(asked)
  return `${hasGift ? '减去薯条的优惠，' : ''}${asked.member ? '会员价' : '现在'}一共 ${yuan(total)}。`
}

/** The basket's card has list prices: the phone works out a member's price itself. */
function basketCard(asked: Asked): Action {
  const items = linesOf(asked.world, asked.cart)
  const total = toTheCent(items.reduce((sum, line) => sum + (line.price ?? 0) * line.qty, 0))
  return action(asked, 'cart.updated', { items, total })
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

function clear(asked: Asked): Answer {
  if (!asked.cart.quantities.size) return say('cart', ['篮子本来就是空的。'])
  clearCart(asked.cart)
  return say('cart', ['篮子清空了。', aside(asked, '想好了再叫我。')])
}

const PORTIONS = '[\\d一两二三四五六七八九十][份杯串碗个]'

/** Changes the basket by one wish, and gives the line that tells what came of it. */
function grant({ world, cart }: Asked, { dish, kind, count }: Wish): { line: string; added?: boolean } {
  const had = cart.quantities.get(dish.id) ?? 0
  if ((kind === 'less' || kind === 'remove') && !had) return { line: `篮子里没有${dish.name}。` }
  const qty = kind === 'set' ? count : kind === 'remove' ? 0 : kind === 'less' ? had - count : had + count
  try {
    setQty(world, cart, dish.id, qty)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { line: `${error.message}。` }
  }
  const now = cart.quantities.get(dish.id) ?? 0
  if (now > had) return { line: `${countText(now - had)}份${dish.name}，放篮子里。`, added: true }
  return { line: now ? `${dish.name}留${countText(now)}份。` : `${dish.name}拿出来了。` }
}

/** The second amount of 来两杯奶茶，一杯不加糖 is part of the first. */
const SOME_OF_THEM = new RegExp(
  `(?<=${PORTIONS}[^，,]*)[，,](?:其中|有)?${PORTIONS}的?(?=(?:${TASTE.source})的?(?:[，,。！!]|$))`,
  'g',
)

export function changeBasket(asked: Asked): Answer | null {
  const { world, cart, text } = asked
  // 换成薯条 means the dish in the basket, if it is the only one.
  const [inBasket, other] = linesOf(world, cart)
  const said = inBasket && !other && /^[改换变][成为]/.test(text) ? inBasket.name + text : text
  // The 不要 of 羊肉焖面不要放辣 takes no noodles out of the basket.
  const wanted = said.replace(SOME_OF_THEM, '').replace(TASTE, '')
  const changes = readWishes(wanted, menuOf(world).dishes).filter(({ kind }) => kind !== 'ask' && kind !== 'name')
  if (!changes.length) return null
  const granted = changes.map((wish) => grant(asked, wish))
  const lines = granted.map(({ line }) => line)
  if (wanted !== said) lines.push(TASTE_LINE)
  if (!cart.quantities.size) return say('order', lines)
  return say('order', [...lines, aside(asked, tellTotal(asked))], {
    actions: [basketCard(asked)],
    react: granted.some(({ added }) => added) ? 'happy' : undefined,
  })
}

/** The answer to an errand, and to the order that came in the same breath. */
export function alsoOrder(asked: Asked, errand: Answer, order = ''): Answer {
  const ordered = changeBasket({ ...asked, text: order })
  if (!ordered) return errand
  return {
    ...errand,
    lines: [...errand.lines, ...ordered.lines],
    actions: [errand.actions ?? [], ordered.actions ?? []].flat(),
  }
}

/** What the guest paid for last, as far as the kitchen still has it. Asking twice adds it only once. */
function sameAgain(asked: Asked): Answer {
  const { world, member, cart } = asked
  if (!member) return signInFirst(asked, '登录了我才知道你上回吃的啥。')
  const last = ordersOf(world).all.findLast((one) => one.memberId === member.id && one.payment_status === 'paid')
  const lines = (last?.items ?? []).flatMap(({ id, qty }) => {
    const dish = menuOf(world).dishes.find((one) => one.id === id)
    return dish ? grant(asked, { dish, kind: 'set', count: Math.max(qty, cart.quantities.get(id) ?? 0) }).line : []
  })
  if (!lines.length) return say('order', ['你还没在我这儿点过呢。', '想吃啥？说个菜名就行。'])
  if (!cart.quantities.size) return say('order', lines)
  return say('order', ['照上回的来。', ...lines, aside(asked, tellTotal(asked))], { actions: [basketCard(asked)] })
}

/** 再来一份 and 去掉一份 mean the dish in the basket. With several there, it could be any. */
const changeOnlyDish: Intent = (asked) => {
  const words = cleanUtterance(withPlainCorrections(asked.text))
  if (!leavesDishOut(words)) return null
  const [line, other] = linesOf(asked.world, asked.cart)
  if (line && !other) return changeBasket({ ...asked, text: `${line.name}，${words}` })
  if (!/再[来要加上]/.test(words)) return say('cart', [line ? '哪样？连着菜名说一遍。' : '篮子是空的。'])
  if (!line) return sameAgain(asked)
  const inBasket = menuOf(asked.world).dishes.filter(({ id }) => asked.cart.quantities.has(id))
  return say('cart', ['哪样再来？'], { actions: [choicesCard(asked, '再来哪样', inBasket)] })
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
  try {
    const placed = placeOrder(world, member, world.newId('chat-'), { items, payment_method: 'wechat' })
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
  when(/清空/, clear),
  // 薯条和奶茶都不要了 leaves the rest in the basket.
  when(/(全|都|统统)(部)?(不要|删|去掉)/, (asked) => !dishesIn(asked.world, asked.text).length && clear(asked)),
  // The words that the coupon's card teaches; the price comes off at the checkout.
  when(/^用[一1] ?元薯条/, (asked) => changeBasket({ ...asked, text: '来一份薯条' })),
  changeBasket,
  changeOnlyDish,
  when(/(?<![不别][是要]?)(老样子|跟上次一样)/, sameAgain),
  tellOfDishes,
  (asked) => asked.text.search(TASTE) >= 0 && tellTaste(asked),
  when(/(确认|确定|直接|帮我)下单/, order),
  when(/买单|结账|付钱|付款|下单|^就这些/, checkout),
  when(/篮子|购物车|点了(啥|什么|哪些)/, tellBasket),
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
export const askPrices = when(/多少钱|价[格钱位]|贵不贵|贵吗|便宜|人均|怎么卖|how much|price/i, tellPrices)
