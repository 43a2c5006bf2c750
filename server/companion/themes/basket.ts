import { clausesOf, withPausesMarked } from '@/companion/language/clauses'
import { isAssent } from '@/companion/language/placesOrder'
import { canBeFound, namedPlace } from '@/services/ordering/deliveryParser/deliveryParser'
import { type Cart, linesOf, setQty } from '../../ordering/carts'
import { menuOf, priceFor, servedIn } from '../../ordering/menu'
import { orderRecord, ordersOf } from '../../ordering/orders'
import type { Dish } from '../../seed/menu'
import { BILL, FOR_KITCHEN, formulas, type modeOf, plainName, TASTE } from '../formula'
import { dishesOf } from '../reading'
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
import { countText, dishesIn, hearWishes } from '../wishes'
import { addressCard, cardBill, checkout, cookingFor, order, tellTotal, unpaidFor } from './checkout'
import { choicesCard, isMeal, pickDishes, stillThere, TASTE_LINE, tellOfDishes, yuan } from './menu'

// The basket, from the first dish to the bill. It changes at once.

/**
 * Where each line has a price, the phone adds up a member's sum itself, and knows of no gift. With a gift the prices
 * are therefore left out, and it shows the server's sum.
 */
function basketCard(asked: Asked, title = '篮子里现在有'): Action {
  const bill = cardBill(asked)
  const items = bill.total_text ? bill.items.map(({ price, ...line }) => line) : bill.items
  return action(asked, 'cart.updated', { ...bill, title, items })
}

/** 公司 is still to be filled in. */
const lineOf = ({ mode, line }: ReturnType<typeof modeOf>, address: Cart['address']) =>
  address && canBeFound(address.address) ? `那就${mode === 'shipping' ? '寄' : '送'}过去，下单前核对一下地址。` : line

/** Behind a parcel a guest may want to eat now. */
function askOtherWay({ mode }: Cart, refused: Map<Dish, number>): Answer | null {
  const dishes = [...refused].filter(([dish]) => mode === 'shipping' && servedIn(dish, 'delivery'))
  const said = dishes.map(([dish, qty]) => `来${countText(qty)}份${plainName(dish)}`).join('，')
  return said ? say('order', ['店里吃还是外卖？'], { asks: { about: 'way', said } }) : null
}

/** 我坐门口那桌, but not 隔壁桌 */
const TABLE = /(?:[坐到].*|号)桌/

/** Does what the text wishes of the basket, and tells what has become of it. */
export function changeBasket(asked: Asked, heard = hearWishes(asked)): Answer | null {
  const { world, cart } = asked
  if (!heard) return null
  const { basket, problems, refused, mode, address, asksBill, orders, rest, hasTaste, skipped, spokenOf } = heard
  const { dishes } = menuOf(world)
  const had = new Map(cart.quantities)
  for (const id of [...had.keys(), ...basket.keys()]) setQty(world, cart, id, basket.get(id) ?? 0)
  if (mode) Object.assign(cart, { mode: mode.mode, wasToLeave: false, address })

  const now = cart.quantities
  const grown = (id: string) => (now.get(id) ?? 0) - (had.get(id) ?? 0)
  const changed = dishes.filter(({ id }) => grown(id))
  const isSkipped = ({ id }: Dish) => skipped.includes(id) && !had.has(id) && !now.has(id)
  const open = changed.length || mode ? pickDishes(asked, dishes.filter(isSkipped)) : []
  const lines = [
    ...changed.map(({ id, name }) => {
      if (grown(id) > 0) return `${countText(grown(id))}份${name}，放篮子里。`
      return `${name}${now.has(id) ? `留${countText(now.get(id) ?? 0)}份` : '拿出来了'}。`
    }),
    ...problems.map((problem) => problem.replace(/[^？]$/, '$&。')),
    open.length > 0 && `${open.map(({ name }) => name).join('、')}没听准，要就点一下。`,
    mode ? lineOf(mode, address) : '',
    (hasTaste || FOR_KITCHEN.test(rest) || rest.includes('过敏')) && TASTE_LINE,
    changed.length > 0 && TABLE.test(asked.text) && '哪一桌我记不下，端上来前跟店里的人说一声。',
  ]
  const left = [...now.keys()].filter(grown)
  if (!changed.length && problems.some((problem) => problem.includes('？')) && spokenOf[1])
    open.push(...dishes.filter(({ id }) => spokenOf.includes(id)))
  const more = {
    fulfillment_mode: mode && cart.mode,
    spokenOf: left.length ? left : spokenOf,
    actions: [
      ...(open.length ? [choicesCard(asked, '哪样？', open)] : []),
      ...(mode && address && !asksBill ? [addressCard(asked, address)] : []),
    ],
  }
  if (asksBill) {
    const isPlain = orders && !rest && !open.length && !asked.mayBeInDanger
    return joined(say('order', lines, more), isPlain ? order(asked) : checkout(asked))
  }
  if (hasTaste && lines.filter(Boolean).length === 1) return tellTaste(asked)
  if (!lines.some(Boolean)) return { ...tellBasket(asked), ...more }
  const otherWay = mode ? null : askOtherWay(cart, refused)
  if (!changed.length || !now.size) return joined(say('order', lines, more), otherWay)
  const added = changed.filter(({ id }) => grown(id) > 0).map(({ id }) => id)
  const told = say('order', [...lines, aside(asked, tellTotal(asked))], {
    ...more,
    ...(added.length && { asks: { about: 'dishes', ids: added } }),
    actions: [basketCard(asked, added.length ? '篮子里又添了点' : '篮子里还有'), ...more.actions],
    react: added.length ? 'happy' : undefined,
  })
  return joined(told, otherWay)
}

const YES = /^[那就都我]*[要来点上][的吧啊呀呗]*[。！!]*$/
const NO = /^(?:先|还是|我)*(?:不[要用了来点吃喝]*|算了)[了吧]*[。！!]*$/

/** 谢谢 is polite, and orders nothing. */
const THANKS = /^[多谢辛苦麻烦你您了啦啊呀]+[。！!]*$/

/** 好, to 要来一份吗？ Behind one dish, 来两份 is understood anyway. */
export const takeOffer: Intent = (asked) => {
  const { question, text, world } = asked
  if (question?.about !== 'offer') return null
  if (NO.test(text)) return say('talk', ['好，想吃了叫我。'])
  if (!YES.test(text) && (THANKS.test(text) || !isAssent(text))) return null
  return changeBasket({
    ...asked,
    text: dishesOf(world, question.ids)
      .map(({ name }) => `来一份${name}`)
      .join('，'),
  })
}

/** A clause that only says that something is wrong or no longer wanted. */
const TAKES_BACK = /^[%,]*[~_][~_%,]*$/

/** 算了 and 不用了 right behind a dish may be of the dish, of more of it, or of the bill. So it stays, and that is said. */
const neverMind: Intent = ({ world, text, question }) => {
  if (question?.about !== 'dishes') return null
  const { rewrite } = formulas(menuOf(world).dishes)
  if (!clausesOf(withPausesMarked(text)).some((clause) => TAKES_BACK.test(rewrite(clause)))) return null
  return say('cart', [stillThere(dishesOf(world, question.ids))])
}

/** What the guest paid for last, as far as the kitchen still has it. Asking twice adds it only once. */
function sameAgain(asked: Asked): Answer {
  const { world, member, cart } = asked
  if (!member) return signInFirst(asked, '登录了我才知道你上回吃的啥。')
  const last = ordersOf(world).all.findLast((one) => one.memberId === member.id && one.payment_status === 'paid')
  if (!last) return say('order', ['你还没在我这儿点过呢。', '想吃啥？说个菜名就行。'])
  const wishes = last.items.map((item) => {
    return `${plainName(item)}${Math.max(item.qty, cart.quantities.get(item.id) ?? 0)}份就够了`
  })
  return joined(say('order', ['照上回的来。']), changeBasket({ ...asked, text: wishes.join('，') }))
}

const tellTaste = (asked: Asked): Answer =>
  say('order', [TASTE_LINE], { actions: asked.cart.quantities.size ? [basketCard(asked)] : [] })

function tellBasket(asked: Asked): Answer {
  const items = linesOf(asked.world, asked.cart)
  if (!items.length) return say('cart', ['篮子是空的。'])
  const listed = items.map(({ name, qty }) => `${countText(qty)}份${name}`).join('、')
  return say('cart', [`篮子里有${listed}。`, tellTotal(asked)], { actions: [basketCard(asked)] })
}

function watchOrder(asked: Asked): Answer {
  const latest = cookingFor(asked)
  if (!latest) return say('watch', ['你现在没有在做的单。'])
  const notice = { event: 'order.watch', title: `取餐号 ${latest.pickup_no}`, order: orderRecord(latest) }
  return say('watch', ['我盯着厨房呢。'], { actions: [action(asked, 'notice', notice)] })
}

/** 少了一份薯条, and 汤洒了. 少了一斤 tells of a weight, and 上次都凉了，今天要热乎的 goes on to a wish. */
const COMPLAINS = /(?:[少漏](?:了(?!.{0,3}[斤〔])|[送给上])|[送上拿]错|[洒凉糊]了)(?!.*(?:今天|这[回次]))/

const complaint: Intent = ({ world, text }) =>
  dishesIn(world, text).length > 0 && say('talk', ['对不住，这个我补不了。', '跟店里的人说一声。'])

/** 我点的奶茶好了没有, 羊汤怎么还没来, 我的莜面呢 */
const AWAITS = /(?:好|[上送做]好?)了(?:没|吗)|还没[来上好做]|^我刚?[点的要]+.{2,8}(?:呢|快)/

/** 玉泉区大南街15号院3号楼102, where a meal is to be brought, tells where to. */
const bringThere: Intent = (asked) => {
  const { mode, address } = asked.cart
  if (mode !== 'delivery' || (address && canBeFound(address.address))) return null
  const place = clausesOf(withPausesMarked(asked.text)).find((clause) => /\d/.test(clause) && namedPlace(clause))
  return place ? changeBasket({ ...asked, text: `送到${place}` }) : null
}

const LAST_TIME = '(?:老样子|[跟和]上[次回]一样)的?'
const SOME = '[一两二三]?[份个]?'
/** 再来一份跟上次一样的, whatever stands in other clauses. 来碗跟上次一样的羊汤 is of that dish. */
export const asLastTime = when(
  new RegExp(
    `(?:^|[\\s，,。！!])(?:(?:[再就我想]|[帮给]我)*[来要点]${SOME}${LAST_TIME}|${LAST_TIME}再?来${SOME}|老样子)吧?(?=$|[\\s，,。！!])`,
  ),
  sameAgain,
)

export const BASKET: Intent[] = [
  neverMind,
  when(/(?<![不别][是要]?)(?:老样子|跟上次一样|^(?:和上次|[跟和]上回)一样[的吧]*$)/, sameAgain),
  when(COMPLAINS, complaint),
  when(AWAITS, (asked) => dishesIn(asked.world, asked.text).length > 0 && watchOrder(asked)),
  tellOfDishes,
  when(TASTE, tellTaste),
  // Words of a deed in a clause that wasn't understood.
  when(/下单/, checkout),
  when(
    new RegExp(`(?<![不别没].?)(?:${BILL})`),
    (asked) => (asked.cart.quantities.size > 0 || unpaidFor(asked)) && checkout(asked),
  ),
  when(/篮子|购物车|清空|点了(啥|什么|哪些)/, tellBasket),
  when(/(做好|出餐)了?就?(提醒|叫|喊|告诉)我|帮我盯/, watchOrder),
  bringThere,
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
  /(?<![块元].*)多少钱|共多少(?!\p{L})|价[格钱位]|贵不贵|贵吗|便宜|人均|怎么卖|how much|price/iu,
  tellPrices,
)
