import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { useOnePress } from '@/components/basic/useOnePress'
import { errorText } from '@/lib/errorText'
import { fieldsOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { clipboard } from '@/platform/clipboard'
import { keyboards } from '@/platform/keyboards'
import { identityNow } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { orderWatch } from '@/services/ordering/orderWatch'
import { type Redeemed, redeem } from './redeem'

export const failedLine = (failed: number): string => `${failed ? `${failed} 张` : ''}没兑换成功，找店员看一下`

const needsSignIn = (error: unknown): boolean => {
  const { code, status } = fieldsOf(error)
  return code === 'LOGIN_REQUIRED' || status === 401
}

/** Coupon text in, orders out. The text stays in the field until it has become an order. */
export function useRedeem() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const [code, setCode] = useState('')
  const [busy, press] = useOnePress()
  const [message, setMessage] = useState('')
  /** Holds at least one order. */
  const [result, setResult] = useState<Redeemed | null>(null)

  const type = (text: string) => {
    setCode(text)
    setMessage('')
  }

  const send = async (raw: string) => {
    keyboards.dismiss()
    setMessage('')
    try {
      const same = stillSame(identityNow)
      const { orders, failed } = await redeem(raw)
      // The order watch calls the guest for each order that is ready, whichever of them is on the screen.
      if (same()) orders.forEach(orderWatch.offer)
      if (orders.length) {
        setResult({ orders, failed })
        setCode('')
      } else {
        setMessage(failedLine(failed))
      }
    } catch (error) {
      if (needsSignIn(error)) {
        setMessage('先用手机号登录，登录就是会员，登录完回来再兑换')
        if (navigation.isFocused()) navigation.navigate('Register')
      } else {
        setMessage(errorText(error))
      }
    }
  }

  const go = () =>
    press(() => {
      const raw = code.trim()
      return raw ? send(raw) : setMessage('先把券码粘贴进来')
    })

  const paste = async () => {
    const text = (await clipboard.paste().catch(() => '')).trim()
    press(() => text && type(text))
  }

  return { code, busy, message, result, type, go, paste, again: () => setResult(null) }
}
