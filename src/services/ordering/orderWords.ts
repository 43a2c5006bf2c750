import type { OrderRecord } from '@/api/orders'
import { isBrought, isUnpaid } from './trackedOrder'

// What an order is called wherever it is listed or shown.

export const AWAITING_PAYMENT = '等你付款'

/** A ready order that is brought: nobody has to come to the counter for it. */
export const BROUGHT_READY = {
  delivery: { label: '已出餐', line: '做好了，正在叫骑手' },
  shipping: { label: '已打包', line: '打好包了，等快递来取' },
}

/** The word for an order for which its status alone would say too much; null for any other. */
export function specialWord(order: OrderRecord): string | null {
  if (order.status === 'placed' && isUnpaid(order)) return AWAITING_PAYMENT
  if (order.status === 'ready' && isBrought(order.source)) return BROUGHT_READY[order.source].label
  return null
}
