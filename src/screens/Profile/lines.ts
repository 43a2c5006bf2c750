import { type Fields, fieldsOf, isFields, listOf, textOf } from '@/lib/shape'
import { specialWord } from '@/services/ordering/orderWords'
import { isOver } from '@/services/ordering/trackedOrder'

// What the server lists of a member, as the lines that the page shows.

export interface Line {
  id: string
  text: string
}

export interface OrderLine extends Line {
  pickupNo: string
  status: string
  /** The order itself; null once it is over, and in a state that the pickup page would take for unpaid, as a refund. */
  open: Fields | null
}

const MOST_ORDERS = 10
const MOST_DISHES = 3

const STATUSES = new Map([
  ['placed', '✅ 已接单'],
  ['making', '🔥 制作中'],
  ['ready', '📢 请取餐'],
  ['done', '🎉 已取餐'],
  ['cancelled', '已取消'],
])

const MODES = new Map<unknown, string>([
  ['dine_in', '店里吃'],
  ['pickup', '到店取'],
  ['takeout', '打包走'],
  ['delivery', '外卖'],
  ['shipping', '次日达'],
])

const recordsOf = (list: unknown): Fields[] => listOf(list).filter(isFields)

export const orderLines = (orders: unknown): OrderLine[] =>
  recordsOf(orders)
    .slice(0, MOST_ORDERS)
    .map((order) => ({
      id: textOf(order.id),
      pickupNo: textOf(order.pickup_no),
      text: recordsOf(order.items)
        .map(({ name, qty }) => `${textOf(name)}×${textOf(qty)}`)
        .join(' '),
      status: specialWord(order) ?? STATUSES.get(textOf(order.status)) ?? textOf(order.status),
      open: STATUSES.has(textOf(order.status)) && !isOver(order) ? order : null,
    }))

function lastOrder({ items, mode }: Fields): string {
  const names = listOf(items).map((item) => textOf(item) || textOf(fieldsOf(item).name))
  return `上次点了 ${names.slice(0, MOST_DISHES).join('、')}${MODES.has(mode) ? ` · ${MODES.get(mode)}` : ''}`
}

const MEMORIES = new Map<unknown, (key: string, value: unknown) => string>([
  ['nickname', (_, value) => `叫我「${textOf(value)}」`],
  ['last_order', (_, value) => lastOrder(fieldsOf(value))],
  ['taste', (key, value) => `口味 · ${key}${typeof value === 'string' && value ? `：${value}` : ''}`],
  ['dietary_restriction', (key) => `不吃${key}`],
  ['allergy', (key) => `${key}过敏`],
  ['diet_goal', (_, value) => `饮食目标 · ${textOf(value)}`],
  ['favorite_product', (key) => `爱吃 ${key}`],
  ['fulfillment_default', (_, value) => `默认${MODES.get(value) ?? textOf(value)}`],
])

export const memoryLines = (items: unknown): Line[] =>
  recordsOf(items).map(({ id, kind, key, value }) => ({
    id: textOf(id),
    text: MEMORIES.get(kind)?.(textOf(key), value) ?? `${textOf(kind)} · ${textOf(key)}`,
  }))

export const summaryLines = (items: unknown): Line[] =>
  recordsOf(items).map(({ id, day, summary }) => ({ id: textOf(id), text: `${textOf(day)} · ${textOf(summary)}` }))
