/*
 * Pure rules that turn times and the watched order into the home chat's short texts. `shownOrder`
 * first drops an order whose status has no word here, and `orderTag` then words what is left,
 * giving an empty string for null. `orderLine` takes the whole watch state, since it also needs
 * the queue and the wait.
 */
import { fmtClock } from '@/lib/clock'
import type { OrderWatchState } from '@/services/ordering/orderWatch'
import { AWAITING_PAYMENT, BROUGHT_READY, specialWord } from '@/services/ordering/orderWords'
import { isBrought, type TrackedOrder } from '@/services/ordering/trackedOrder'

export const THINKING = '豆卷想着呢…'

const TAG_GAP_MS = 300_000

/** The time above a message; empty when it follows closely on the one before. */
export function timeTag(ts: number, before: number | undefined, now = Date.now()): string {
  // A message stamped earlier than the one before gives a negative gap, and so no tag either.
  if (before !== undefined && ts - before <= TAG_GAP_MS) return ''
  const at = new Date(ts)
  const day = at.toDateString() === new Date(now).toDateString() ? '' : `${at.getMonth() + 1}月${at.getDate()}日 `
  return day + fmtClock(at.getHours(), at.getMinutes())
}

const STATUS_WORDS = new Map([
  ['placed', '已下单'],
  ['making', '制作中'],
  ['ready', '可以取了'],
])

type Watched = Omit<OrderWatchState, 'orders'>

/** The watched order, until the guest has picked it up. */
export const shownOrder = ({ active }: Watched): TrackedOrder | null =>
  active && STATUS_WORDS.has(active.status) ? active : null

export const orderTag = (order: TrackedOrder | null): string =>
  order ? `${order.pickup_no} ${specialWord(order) ?? STATUS_WORDS.get(order.status)}` : ''

export function orderLine({ active, ahead, etaMin }: Watched): string {
  if (active?.status === 'ready') {
    return isBrought(active.source) ? BROUGHT_READY[active.source].line : '🔔 餐好了！去取餐口找伙伴'
  }
  // `??` rather than `||`, so that 0 orders ahead is shown as 0.
  if (active?.status === 'making') return `板前制作中 · 前面${ahead ?? '…'}单 · 约${etaMin ?? '…'}分钟`
  return active && specialWord(active) ? `${AWAITING_PAYMENT} · 点这里付款` : '已下单 · 点这里看进度'
}
