import { fetchMyOrders } from '@/api/account'
import { douyinSelfRedeem, type OrderRecord } from '@/api/orders'
import { errorText, ToldError } from '@/lib/errorText'
import { pause } from '@/lib/pause'
import { isFields, listOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { identityNow } from '@/services/account/auth'
import { isTransient } from '@/services/ordering/checkout/failures'
import { providerOf } from '@/services/ordering/trackedOrder'

export interface Redeemed {
  orders: OrderRecord[]
  /** How many coupons could not be redeemed. */
  failed: number
}

const RESENDS = 1
const RESEND_AFTER_MS = 3000

const ordersIn = (list: unknown): OrderRecord[] => listOf(list).filter(isFields)
const idsOf = (orders: OrderRecord[]) => orders.map(({ id }) => textOf(id))
const myOrders = async () => ordersIn((await fetchMyOrders()).orders)

const inDoubt = (error: unknown) =>
  new ToldError(`${errorText(error)}。券可能已经用上了，等会儿再按一次兑换，不会用两次。`)

/** A member's orders from before a try whose reply got lost. It outlasts the screen: the coupon is pasted again there. */
let lost: { before: string[]; isOurs: () => boolean } | null = null

/**
 * Redeems a pasted text. A coupon can be used only once, so after a lost reply the text is sent again, here or by the
 * phone's own network library. The server then refuses what it has redeemed already, and only the member's orders tell
 * that the meal is being cooked.
 */
export async function redeem(raw: string): Promise<Redeemed> {
  const open = lost?.isOurs() ? lost : { before: idsOf(await myOrders()), isOurs: stillSame(identityNow) }

  async function send(resends: number): Promise<Redeemed> {
    try {
      const { orders, failed } = await douyinSelfRedeem({ raw })
      return { orders: ordersIn(orders), failed: listOf(failed).length }
    } catch (error) {
      if (!isTransient(error)) throw error
      lost = open
      if (!resends) throw inDoubt(error)
      await pause(RESEND_AFTER_MS)
      return send(resends - 1)
    }
  }

  const { orders, failed } = await send(RESENDS)
  if (!failed && lost !== open) return { orders, failed }
  lost = open
  const now = await myOrders().catch((error) => {
    throw inDoubt(error)
  })
  const known = [...open.before, ...idsOf(orders)]
  // What was paid online was ordered in some other way.
  const earlier = now.filter((order) => !known.includes(textOf(order.id)) && !providerOf(order)).reverse()
  lost = null
  return { orders: [...earlier, ...orders], failed: Math.max(0, failed - earlier.length) }
}
