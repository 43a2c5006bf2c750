import type { DineMode } from '@/constants/dineMode'
import { Refusal } from '../http'
import type { Dish } from '../seed/menu'
import { keptFor, type Member, type World } from '../world'
import { clashIn } from './avoided'
import { menuOf } from './menu'

// The baskets. The app's screens and the companion change the same one.

const MOST_OF_ONE = 99

export interface CartLine {
  id: string
  name: string
  emoji: string
  /** For one portion, in yuan. */
  price: number | null
  qty: number
}

export interface Cart {
  /** Quantities by dish id, in the order in which the dishes came. */
  quantities: Map<string, number>
  /** What this guest may not or will not eat, as told to the companion. */
  avoids: string[]
  /** The same of those who eat with them; the next order ends it. */
  othersAvoid: string[]
  /** How the next order is to be had. */
  mode: DineMode
  /** It was to leave the restaurant, and no bill has said since that it doesn't. */
  wasToLeave: boolean
  /** Where it is to be brought, as told to the companion. The guest confirms it on the delivery screen. */
  address: { contact: string; phone: string; address: string } | null
  /** Counts the changes: the companion can then tell whether the basket has changed while it was answering. */
  version: number
}

const cartsOf = keptFor<World, Map<string, Cart>>(() => new Map())

/** A member has one basket on every phone; a guest's belongs to the phone. */
export function cartOf(world: World, clientId: string, member: Member | null): Cart {
  const all = cartsOf(world)
  const key = member ? `member:${member.id}` : `phone:${clientId}`
  const fresh: Cart = {
    quantities: new Map(),
    avoids: [],
    othersAvoid: [],
    mode: 'dine_in',
    wasToLeave: false,
    address: null,
    version: 0,
  }
  const cart = all.get(key) ?? fresh
  all.set(key, cart)
  return cart
}

export const linesOf = (world: World, cart: Cart): CartLine[] =>
  [...cart.quantities].flatMap(([id, qty]) => {
    const dish = menuOf(world).dishes.find((each) => each.id === id)
    return dish ? [{ id, name: dish.name, emoji: dish.emoji, price: dish.price, qty }] : []
  })

/** What was told against a dish, as a line; none when everybody can eat it. */
export function clashLine(dish: Dish, { avoids, othersAvoid }: Pick<Cart, 'avoids' | 'othersAvoid'>): string {
  const own = clashIn(dish, avoids)
  const clash = own ?? clashIn(dish, othersAvoid)
  return clash ? `${dish.name}里有${clash}，你说过${own ? '' : '有人'}不能吃` : ''
}

/** Refuses more of a dish than the kitchen has, and what the basket's owner avoids. */
export function checkMore(world: World, { avoids }: Cart, id: string, qty: number): void {
  const dish = menuOf(world).dishes.find((each) => each.id === id)
  if (!dish) throw new Refusal(409, '菜单上没有这道菜', 'NO_SUCH_DISH')
  // What others can't eat may still be added by hand, for whoever can.
  const clash = clashLine(dish, { avoids, othersAvoid: [] })
  if (clash) throw new Refusal(409, clash, 'AVOIDED')
  if (dish.available === false) {
    throw new Refusal(409, `${dish.name}现在点不了：${dish.unavailable_text ?? '卖完了'}`, 'UNAVAILABLE')
  }
  if (dish.stock_left !== undefined && qty > dish.stock_left) {
    throw new Refusal(409, `${dish.name}只剩 ${dish.stock_left} 份了`, 'OUT_OF_STOCK')
  }
}

/** Sets how many of a dish are in the basket. */
export function setQty(world: World, cart: Cart, id: string, wanted: number): void {
  const qty = Math.min(MOST_OF_ONE, Math.max(0, Math.floor(wanted) || 0))
  const had = cart.quantities.get(id) ?? 0
  if (qty > had) checkMore(world, cart, id, qty)
  if (qty === had) return
  if (qty) cart.quantities.set(id, qty)
  else cart.quantities.delete(id)
  cart.version++
}

export function clearCart(cart: Cart): void {
  cart.quantities.clear()
  cart.address = null
  cart.wasToLeave = false
  cart.version++
}
