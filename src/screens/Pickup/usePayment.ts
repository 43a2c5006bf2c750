import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { completeSandboxOrderPayment, createOrderPayment, type OrderRecord, syncOrderPayment } from '@/api/orders'
import { errorText } from '@/lib/errorText'
import { within } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import type { DialogButton } from '@/platform/contract'
import { dialogs } from '@/platform/dialogs'
import { identityNow, isSessionInvalid } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { orderWatch } from '@/services/ordering/orderWatch'
import { payOrderOnline } from '@/services/ordering/payment'
import { isUnpaid, providerOf } from '@/services/ordering/trackedOrder'

const API = { createOrderPayment, syncOrderPayment, completeSandboxOrderPayment }
const AUTO_PAY_AFTER_MS = 300
/** On a bad network the guest is told of the payment without waiting for news of the order. */
const LOOK_FOR_MS = 3000
const LAPSED = {
  title: '订单已取消',
  message: '这一单不用付了，还想吃就重新点。要是钱已经扣了，找店里的人退。',
}

/** The only dialog here with a second button. */
const SIGN_IN: DialogButton[] = [{ text: '先不', style: 'cancel' }, { text: '去登录' }]

type PayState = 'none' | 'unpaid' | 'paying' | 'paid'

/** Whoever follows the order elsewhere must not ask for its money again. */
const tellWatch = (order: OrderRecord) =>
  orderWatch.watch({ ...(orderWatch.recall(order.id)?.order ?? order), payment_status: 'paid' })

/** Paying an order that was placed with an online method and is not paid yet. */
export function usePayment(
  order: OrderRecord,
  autoPay: boolean,
  hasLapsed: () => Promise<boolean>,
): { payState: PayState; startPay: () => void } {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const provider = providerOf(order)
  const [payState, setPayState] = useState<PayState>(provider && order.payment_status !== 'paid' ? 'unpaid' : 'none')

  const running = useRef(false)

  const pay = async () => {
    if (!provider || running.current) return
    running.current = true
    // Whoever has signed in or out meanwhile has no part in this payment.
    const same = stillSame(identityNow)
    const tell = async (title: string, message: string, buttons?: DialogButton[]) => {
      const lapsed = await within(LOOK_FOR_MS, hasLapsed()).catch(() => false)
      // Where only the answer was lost, the board may have told of the payment by now.
      const known = { ...order, ...orderWatch.recall(order.id)?.order }
      if (!lapsed && !isUnpaid(known)) return setPayState('paid')
      setPayState('unpaid')
      if (!same()) return
      const answer = dialogs.show(lapsed ? LAPSED : { title, message, buttons })
      void answer.then((pressed) => pressed === 1 && navigation.navigate('Register'))
    }
    const onPaid = () => {
      setPayState('paid')
      if (same()) tellWatch(order)
    }
    setPayState('paying')
    try {
      const { paid, cancelled, late } = await payOrderOnline(order, provider, API)
      if (paid) onPaid()
      else if (cancelled) {
        await tell('支付已取消', '点「立即付款」可以再付；付完后厨才开始做，一直不付这单会自动取消。')
      } else {
        await tell('还没收到付款', '如果你已经付了，稍等一下再看；没付的话点「立即付款」再付一次。付完后厨才开始做。')
      }
      // Only now, or the words above would take back what it says.
      void late?.then((paidLate) => paidLate && onPaid())
    } catch (error) {
      const why = errorText(error, '请稍后再试')
      const next = '可以再点「立即付款」，付完后厨才开始做；一直不付这单会自动取消。'
      await tell('支付没拉起来', `${why}。${next}`, isSessionInvalid(error) ? SIGN_IN : undefined)
    } finally {
      running.current = false
    }
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the order is shown
  useEffect(() => {
    if (!autoPay || payState !== 'unpaid') return
    const timer = setTimeout(() => void pay(), AUTO_PAY_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])

  return { payState, startPay: () => void pay() }
}
