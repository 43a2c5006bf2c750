import type { DineMode } from '@/constants/dineMode'
import { memberPriceYuan, setFixedMemberPrices } from '@/services/ordering/pricing'
import { categories, type Dish, MEMBER_RATE, menu } from '../seed/menu'
import { keptFor, type Member, type World } from '../world'

/** The restaurant's dishes as they stand now. A journey may change them. */
export interface Menu {
  dishes: Dish[]
  categories: string[]
  /** The notice above the menu; empty for none. */
  banner: string
}

export const menuOf = keptFor<World, Menu>(() => ({
  dishes: structuredClone(menu),
  categories: [...categories],
  banner: '',
}))

/** What is charged for a dish; a guest pays its list price. */
export function priceFor({ world, member }: { world: World; member: Member | null }, id: string, price: number) {
  setFixedMemberPrices(menuOf(world).dishes)
  return memberPriceYuan(price, member && MEMBER_RATE, id)
}

/** A dish without `modes` is served in every mode except by post. */
export const servedIn = (dish: Dish, mode: DineMode): boolean =>
  dish.modes ? dish.modes.includes(mode) : mode !== 'shipping'

/** Follows the name of a dish that is not served in a mode. */
export const NOT_SERVED: Record<DineMode, string> = {
  dine_in: '店里没有',
  takeout: '打包不了，只能在店里吃',
  delivery: '送不了',
  shipping: '寄不了',
}
