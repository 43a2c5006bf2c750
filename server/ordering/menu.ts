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
