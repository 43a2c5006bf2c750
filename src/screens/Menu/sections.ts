import type { MenuItem, MenuResponse } from '@/api/menu'
import type { DineMode } from '@/constants/dineMode'
import { textOf } from '@/lib/shape'

/** Section titles in their order: as the server gives them, else as the dishes bring them up. */
export function categoriesOf({ categories, items }: MenuResponse): string[] {
  const names = categories?.length
    ? categories.map((entry) => (typeof entry === 'string' ? entry : entry?.key || entry?.name))
    : (items ?? []).map((item) => item.category)
  return [...new Set(names.map((name) => textOf(name).trim()).filter(Boolean))]
}

export type Entry = { key: string; title: string; item?: MenuItem }

/** Titles and dishes as one list. A section without dishes is left out, as is a dish without a section. */
export const entriesOf = (categories: string[], items: MenuItem[]): Entry[] =>
  categories.flatMap((title) => {
    const dishes = items.filter((item) => item.category === title)
    if (!dishes.length) return []
    return [{ key: `#${title}`, title }, ...dishes.map((item) => ({ key: item.id, title, item }))]
  })

const ICONS: Record<string, string> = {
  板前现做: '🔥',
  '饼·馅饼': '🥙',
  '串·羊排': '🍢',
  '奶饮·甜品': '🥛',
  DIY: '🎨',
  菜品: '🍔',
  饮品: '🥤',
  套餐: '🍱',
  饭食现炖: '🍛',
  '特产·带回家': '🎁',
  酒水饮料: '🍺',
  一人套餐: '🍱',
  汉堡: '🍔',
  薯条: '🍟',
  饼: '🥙',
  饭: '🍛',
  面: '🍝',
}

export const iconOf = (title: string): string => (Object.hasOwn(ICONS, title) && ICONS[title]) || '🍽'

/** Broken where a reader would pause: "饭食现炖" as two and two, "特产·带回家" after the dot. */
export const railTitle = (title: string): string =>
  /^\p{Script=Han}{4,8}$/u.test(title)
    ? `${title.slice(0, Math.ceil(title.length / 2))}\n${title.slice(Math.ceil(title.length / 2))}`
    : title.replace('·', '·\n')

/** How the dining mode reads, and which one a tap leads to. */
export function modeLabel(mode: DineMode): { label: string; next: DineMode } {
  if (mode === 'delivery') return { label: '🛵 外卖·免配送费', next: 'dine_in' }
  if (mode === 'dine_in') return { label: '🍽 堂食', next: 'takeout' }
  return { label: '🥡 外带', next: 'delivery' }
}

const FEW = 5

/** The line under a dish that can't be had, or not for long. */
export function stockNote({ available, unavailable_text, stock_left }: MenuItem): string {
  if (available === false) return unavailable_text || '现在不卖'
  return typeof stock_left === 'number' && stock_left <= FEW ? `还剩 ${stock_left} 份` : ''
}
