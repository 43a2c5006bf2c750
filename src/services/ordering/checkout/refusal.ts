import { isSentOut } from '@/constants/dineMode'
import type { User } from '@/services/account/auth'
import { PROVIDER_NAMES } from '@/services/ordering/payment'
import { type CheckoutSnapshot, isDeliverable } from './payload'

interface Told {
  title: string
  message: string
}

export type Refusal =
  | { because: 'told'; dialog: Told }
  /** The address is missing: the delivery screen asks for it. */
  | { because: 'address' }
  | { because: 'guest'; dialog: Told }

const told = (title: string, message: string): Refusal => ({ because: 'told', dialog: { title, message } })

/** What still has to be chosen or done before this basket can become an order; null when nothing. */
export function refusalOf(checkout: CheckoutSnapshot, user: Pick<User, 'id'> | null): Refusal | null {
  const { dineMode, partySize, deliveryInfo, allFree, paymentMethod, onlineOk } = checkout
  if (dineMode === 'dine_in' && partySize === null) return told('几位用餐？', '选一下人数，店里好给您留座')
  if (isSentOut(dineMode) && !isDeliverable(deliveryInfo)) return { because: 'address' }
  if (allFree) return null
  if (!user) {
    const message = '现在都是先付款、后厨再做。验个手机号就是会员，这单马上按会员价，付完就开做。'
    return { because: 'guest', dialog: { title: '先验个手机号', message } }
  }
  if (paymentMethod === 'pay_at_store') {
    return told('选一下付款方式', '现在都是先付款、后厨再做：请选支付宝、微信或会员余额。')
  }
  if (onlineOk) return null
  return told('暂不可用', `${PROVIDER_NAMES[paymentMethod].name}即将开放，这次先选到店付或余额吧。`)
}
