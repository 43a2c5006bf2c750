import type { LockerInfo, OrderRecord } from '@/api/orders'
import { BROUGHT_READY } from '@/services/ordering/orderWords'
import { isBrought, type TrackedOrder } from '@/services/ordering/trackedOrder'

// What the pickup screen says of an order, by where it is and how it reaches the guest.

const STAGE_KEYS = ['placed', 'making', 'ready', 'done']

/** -1 for a cancelled order and for anything else outside the way through the kitchen. */
export const stageIndexOf = (status: string): number => STAGE_KEYS.indexOf(status)

export type Kind = 'pickup' | 'delivery' | 'shipping'

export const kindOf = ({ source }: Pick<TrackedOrder, 'source'>): Kind => (isBrought(source) ? source : 'pickup')

interface Stage {
  label: string
  sub: string
}

/** The steps before the last one, which the guest confirms. */
export const STAGES: Record<Kind, [Stage, Stage, Stage]> = {
  pickup: [
    { label: '已接单', sub: '"厨房听见了"' },
    { label: '板前制作中', sub: '铁板机位可围观' },
    { label: '请取餐', sub: '取餐口在热厨隔断墙正中，岚禾在叫你' },
  ],
  delivery: [
    { label: '已接单', sub: '"厨房听见了"' },
    { label: '正在现做', sub: '做好马上安排配送' },
    { label: BROUGHT_READY.delivery.label, sub: '厨房做好了，正在叫骑手来取' },
  ],
  shipping: [
    { label: '已接单', sub: '"仓库听见了"' },
    { label: '打包中', sub: '真空包装,锁住草原味' },
    { label: BROUGHT_READY.shipping.label, sub: '打好包了，快递来取就发出，次日达' },
  ],
}

export const FINISHED: Record<Kind, string> = { pickup: '✓ 已取餐', delivery: '✓ 已收到', shipping: '✓ 已签收' }

const READY: Record<Kind, string> = {
  pickup: '🔊 到你了，取餐口见',
  delivery: BROUGHT_READY.delivery.line,
  shipping: BROUGHT_READY.shipping.line,
}

/** Under the pickup number. */
export function boardLine(order: TrackedOrder, ahead: number | null, locker: LockerInfo | null): string {
  const kind = kindOf(order)
  if (order.status === 'cancelled') return '订单已取消'
  if (order.status === 'ready') return kind === 'pickup' && locker ? '🔊 到你了，去后门取餐柜' : READY[kind]
  if (order.status === 'done') return '已取餐，慢用'
  return ahead === null ? '你的取餐号' : `前面还有 ${ahead} 单 · 出餐时手机会响会震`
}

/** How the locker opens; empty without one. */
export function lockerLine(locker: LockerInfo | null): string {
  if (!locker) return ''
  const key = locker.kind !== 'tail' && locker.code ? ` ${locker.code} ` : '手机尾号 4 位'
  return `后门取餐柜：输${key}，再按「一键开柜」`
}

export const dishesLine = ({ items }: Pick<OrderRecord, 'items'>): string =>
  items?.length
    ? items.map(({ emoji, name, qty }) => `${emoji ?? ''}${name || '菜品'}×${qty || 1}`).join(' · ')
    : '菜品明细暂时不可用，不影响叫号进度'
