import { type DineMode, isSentOut } from '@/constants/dineMode'
import { fieldsOf } from '@/lib/shape'
import type { User } from '@/services/account/auth'
import { PROVIDER_NAMES } from '@/services/ordering/payment'
import type { CheckoutEffects, Dialog } from './effects'
import { notNow } from './lines'
import { type CheckoutSnapshot, isDeliverable } from './payload'

export type Refusal =
  | { because: 'told' | 'partySize' | 'guest' | 'waysUnknown'; dialog: Dialog }
  /** The address is missing: the delivery screen asks for it. */
  | { because: 'address'; mode: DineMode }

const HOW_MANY: Dialog = { title: '几位用餐？', message: '选一下人数，店里好给您留座' }
const JOIN_FIRST: Refusal = {
  because: 'guest',
  dialog: {
    title: '先验个手机号',
    message: '现在都是先付款、后厨再做。验个手机号就是会员，这单马上按会员价，付完就开做。',
    buttons: [{ text: '去验证' }, { text: '先不', style: 'cancel' }],
  },
}

const WAYS_UNKNOWN: Refusal = {
  because: 'waysUnknown',
  dialog: notNow('网络打了个盹，还不知道能怎么付款。篮子我留着，等会儿再按一次「下单」。'),
}

const told = (title: string, message: string): Refusal => ({ because: 'told', dialog: { title, message } })

/** What still has to be chosen or done before this basket can become an order; null when nothing. */
export function refusalOf(checkout: CheckoutSnapshot, user: Pick<User, 'id'> | null): Refusal | null {
  const { dineMode, partySize, deliveryInfo, allFree, paymentMethod, waysKnown, onlineOk } = checkout
  if (dineMode === 'dine_in' && partySize === null) return { because: 'partySize', dialog: HOW_MANY }
  if (isSentOut(dineMode) && !isDeliverable(deliveryInfo)) return { because: 'address', mode: dineMode }
  if (allFree) return null
  if (!user) return JOIN_FIRST
  if (!waysKnown) return WAYS_UNKNOWN
  if (paymentMethod === 'pay_at_store') {
    return told('选一下付款方式', '现在都是先付款、后厨再做：请选支付宝、微信或会员余额。')
  }
  if (onlineOk) return null
  return told('暂不可用', `${PROVIDER_NAMES[paymentMethod].name}即将开放，这次先选到店付或余额吧。`)
}

/** The server's refusal of an order, where the guest can do something about it. A sign-in may end while the app runs. */
export const refusalIn = (error: unknown): Refusal | null =>
  fieldsOf(error).code === 'AUTH_REQUIRED' ? JOIN_FIRST : null

/** Leads the guest to what is missing. */
export async function answerRefusal(refusal: Refusal, effects: CheckoutEffects): Promise<void> {
  if (refusal.because === 'address') return effects.openDelivery(refusal.mode)
  if (refusal.because === 'partySize') effects.showPartySize()
  const pressed = await effects.ask(refusal.dialog)
  if (refusal.because === 'guest' && pressed === 0) effects.openRegister()
}
