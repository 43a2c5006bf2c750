import type { MenuItem } from '@/api/menu'

// The chat's menu lies inside a virtual list, where a second one could not scroll by itself. Its rows
// have fixed heights instead, so the few to draw can be worked out.

export const LIST_HEIGHT = 300
export const ROW_HEIGHT = 70
export const HEADER_HEIGHT = 32
/** Drawn beyond both edges, so that a quick flick finds its rows there. */
const BEYOND = 2 * LIST_HEIGHT

export interface PlacedDish {
  item: MenuItem
  /** Where its header begins, or without one its row. */
  top: number
  /** The category that begins with this dish, else empty. */
  header: string
}

export function placeDishes(items: readonly MenuItem[]): { dishes: PlacedDish[]; height: number } {
  let height = 0
  const dishes = items.map((item, index) => {
    const header = (item.category !== items[index - 1]?.category && item.category) || ''
    const top = height
    height += ROW_HEIGHT + (header ? HEADER_HEIGHT : 0)
    return { item, top, header }
  })
  return { dishes, height }
}

/** What is drawn changes once for every list height scrolled, not with every point. */
export const pageAt = (offset: number) => Math.max(0, Math.floor(offset / LIST_HEIGHT))

export const dishesAround = (dishes: PlacedDish[], page: number) =>
  dishes.filter(({ top }) => top >= page * LIST_HEIGHT - BEYOND && top < (page + 2) * LIST_HEIGHT + BEYOND)
