import { twoDigits } from '@/lib/clock'
import { isFields, listOf, textOf } from '@/lib/shape'

/** A line may end between two dishes, not between a dish and its count. */
const unbroken = (signs: string[]) => signs.filter(Boolean).join('\u2060')

export const itemsLine = (items: unknown): string =>
  listOf(items)
    .filter(isFields)
    .map(({ emoji, name, qty }) => unbroken([textOf(emoji), ...`${textOf(name) || '菜品'}×${textOf(qty) || 1}`]))
    .join('  ') || '菜品明细暂时不可用'

/** The day on which the poster is made, not the order's. */
export const dayLine = (today: Date): string =>
  `我的取餐号 · ${today.getFullYear()}.${twoDigits(today.getMonth() + 1)}.${twoDigits(today.getDate())}`
