import type { DineMode } from '@/constants/dineMode'
import { categories, type Dish, menu } from '../seed/menu'
import { keptFor, type World } from '../world'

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
