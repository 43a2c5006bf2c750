import type { OrderRecord } from '@/api/orders'
import { canonItems } from '@/services/ordering/cartItems'
import { providerOf } from '@/services/ordering/trackedOrder'
import { type Dialog, type Errand, tell } from './effects'
import { BASKET_KEPT } from './lines'
import type { PendingOrderRecord } from './pendingOrders'

// Showing an order that the server has made.

const SEE_IT = [{ text: '看那一单' }, { text: '好' }]

/** Whether the basket is as it was when the order was made. False for an order from an earlier run: nobody can tell. */
export const isUntouchedSince = ({ effects }: Errand, { stamp }: PendingOrderRecord): boolean =>
  effects.cart.touchedAt() === stamp

export const holdsDishesOf = (lines: unknown, { payload }: PendingOrderRecord): boolean =>
  canonItems(payload.items) === canonItems(lines)

/** The basket is emptied only when it still holds just that order. */
export function landOrder(errand: Errand, order: OrderRecord, record: PendingOrderRecord): void {
  const { cart, landOnPickup } = errand.effects
  if (holdsDishesOf(cart.lines(), record) && isUntouchedSince(errand, record)) cart.clear()
  else tell(errand, BASKET_KEPT)
  landOnPickup(order, providerOf(order) !== null)
}

/** Tells of an order that was made unseen, and leaves the basket as it is. */
export async function offerEarlier({ effects, here }: Errand, order: OrderRecord, dialog: Dialog): Promise<void> {
  const pressed = await effects.ask({ ...dialog, buttons: SEE_IT })
  if (!here()) return
  // Whoever does not look at it now would never learn that it waits for their payment.
  effects.follow(order)
  if (pressed === 0) effects.openPickup(order)
}
