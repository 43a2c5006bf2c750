import { fetchMyOrders } from '@/api/account'
import { douyinSelfRedeem, type OrderRecord } from '@/api/orders'
import { errorText, ToldError } from '@/lib/errorText'
import { pause, within } from '@/lib/pause'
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

interface Try {
  raw: string
  isOurs: () => boolean
  /** The member's orders from before it; null when they could not be read. */
  before: string[] | null
}

const LIST_MS = 5000

async function newTry(raw: string): Promise<Try> {
  const isOurs = stillSame(identityNow)
  // The list only helps to tell what became of a refused coupon, so no coupon has to wait for it.
  const before = await within(LIST_MS, myOrders()).then(idsOf, () => null)
  return { raw, isOurs, before }
}

/** The last try whose reply got lost. It outlasts the screen: the coupon is pasted again there. */
let lost: Try | null = null

/**
 * Redeems a pasted text. A coupon can be used only once, so after a lost reply the text is sent again, here or by the
 * phone's own network library. The server then refuses what it has redeemed already, and only the member's orders tell
 * that the meal is being cooked.
 */
export async function redeem(raw: string): Promise<Redeemed> {
  const open = lost?.raw === raw && lost.isOurs() ? lost : await newTry(raw)
  let loss: unknown

  async function send(resends: number): Promise<Redeemed> {
    try {
      const { orders, failed } = await douyinSelfRedeem({ raw })
      return { orders: ordersIn(orders), failed: listOf(failed).length }
    } catch (error) {
      if (!isTransient(error)) throw error
      lost = open
      loss = error
      if (!resends) throw inDoubt(error)
      await pause(RESEND_AFTER_MS)
      return send(resends - 1)
    }
  }

  const { orders, failed } = await send(RESENDS)
  if (!failed) {
    lost = null
    return { orders, failed }
  }
  if (!open.before) {
    if (lost !== open) return { orders, failed }
    throw new ToldError('券可能已经用上了，到岚禾的「我的订单」里看一眼')
  }
  lost = open
  const now = await myOrders().catch((error) => {
    throw inDoubt(error)
  })
  const known = [...open.before, ...idsOf(orders)]
  // What was paid online was ordered in some other way.
  const earlier = now.filter((order) => !known.includes(textOf(order.id)) && !providerOf(order)).reverse()
  const refused = Math.max(0, failed - earlier.length)
  // The server may still be busy with what it got first. The next press finds the order, or is refused for good.
  if (refused && loss) throw inDoubt(loss)
  lost = null
  return { orders: [...earlier, ...orders], failed: refused }
}
