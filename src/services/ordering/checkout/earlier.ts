import { LOST_AFTER_MS } from '@/api/cart'
import type { OrderRecord } from '@/api/orders'
import { within } from '@/lib/pause'
import { isUnpaid } from '@/services/ordering/trackedOrder'
import type { Errand } from './effects'
import { isUntouchedSince, landOrder, offerEarlier } from './landing'
import { LANDED_AT_PRESS, LANDED_AT_VISIT } from './lines'
import { type OrderPayload, ticketOf } from './payload'
import type { PendingOrderRecord } from './pendingOrders'

// An earlier order of which nobody knows how it ended is asked for by its key, at every visit and before every press.

/**
 * "free": a new order may be made. "passed over": likewise, while the earlier one waits unpaid for its end. "unclear": none
 * may be made, as the server can't tell. "ended": no more to do.
 */
export type Clearing = 'free' | 'passed over' | 'unclear' | 'ended'

/** null when the server has no order under the key, undefined when it can't be told. */
async function lookupByKey({ effects }: Errand, key: string): Promise<OrderRecord | null | undefined> {
  try {
    const { found, order } = await within(LOST_AFTER_MS, effects.fetchOrderByKey(key))
    if (found === true && order?.id) return order
    return found === false ? null : undefined
  } catch {
    return undefined
  }
}

/** The order that a record stands for; without one, whether a new order may be made. */
async function lookFor(errand: Errand, { key, state }: PendingOrderRecord): Promise<OrderRecord | Clearing> {
  const { effects, owner, here } = errand
  // The server is asked only once the order is no longer being sent: before that it may not know of it yet.
  await effects.records.sent(key)
  const askedAt = Date.now()
  const order = await lookupByKey(errand, key)
  if (!here()) return 'ended'
  if (order === undefined) return state === 'missing' ? 'free' : 'unclear'
  if (order) return order
  await effects.records.notFound(owner, key, askedAt)
  return 'free'
}

export async function clearUpAtVisit(errand: Errand, record: PendingOrderRecord): Promise<Clearing> {
  const { effects, owner, here } = errand
  const { records, cart } = effects
  await records.doubt(owner, record.key)
  const order = await lookFor(errand, record)
  if (typeof order === 'string') return order
  await within(LOST_AFTER_MS, cart.loaded()).catch(() => {})
  if (!here()) return 'ended'
  if (cart.lines().length) void offerEarlier(errand, order, LANDED_AT_VISIT)
  else effects.landOnPickup(order, false)
  await records.finish(owner, record.key)
  return 'free'
}

/** `wanted` is what the press is to order. */
export async function clearUpAtPress(errand: Errand, wanted: OrderPayload): Promise<Clearing> {
  const { records } = errand.effects
  // Another cart screen may have sent this order, and may still wait for the reply.
  const record = records.inDoubt(errand.owner)
  if (!record) return 'free'
  const order = await lookFor(errand, record)
  if (typeof order === 'string') return order

  // Whoever has changed the dishes, the address or the remark wants another order. Nobody can tell after a restart.
  const wantsAnother = record.stamp !== null && ticketOf(wanted) !== ticketOf(record.payload)
  // An order that nobody pays lapses by itself. Any other is being cooked, and must be told of.
  const passedOver = wantsAnother && isUnpaid(order)
  if (!wantsAnother && isUntouchedSince(errand, record)) landOrder(errand, order, record)
  else if (!passedOver) void offerEarlier(errand, order, LANDED_AT_PRESS)
  await records.finish(errand.owner, record.key)
  return passedOver ? 'passed over' : 'ended'
}
