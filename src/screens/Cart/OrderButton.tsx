/*
 * Draws the order button and picks its caption from the state of the order flow. A check of the
 * earlier order is mentioned only once it has lasted a while, by way of a timer.
 */
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { MainButton } from '@/components/basic/MainButton'
import type { DineMode } from '@/constants/dineMode'
import type { PaymentMethod } from '@/services/ordering/checkout/payload'
import { PROVIDERS } from './ways'

interface Props {
  busy: boolean
  ready: boolean
  blocked: boolean
  method: PaymentMethod
  mode: DineMode
  onPress: () => void
}

const MODES: Record<string, string> = { dine_in: '堂食', takeout: '外带', delivery: '外卖', shipping: '次日达' }
/** When there is no earlier order, looking for one ends sooner than this: the button must not flash for that. */
const WORTH_SAYING_MS = 250

/**
 * The first match wins: being busy hides a block, and a block hides a running check. A method
 * without a provider, such as pay_at_store, falls through to the last caption.
 */
function captionOf({ busy, ready, blocked, method, mode }: Props): string {
  if (busy) return '下单中…'
  if (blocked) return '暂不能提交 · 点一下看原因、重新核对'
  if (!ready) return '正在核对上一单…'
  const provider = PROVIDERS.find(({ key }) => key === method)
  if (provider) return `下单并去${provider.short}付款`
  return `提交订单 · ${MODES[mode] ?? '待确认'} · ${mode === 'shipping' ? '隔天发出' : '厨房立刻开做'}`
}

export function OrderButton(props: Props) {
  const [lasting, setLasting] = useState(false)
  // A check that ends after 120 ms clears the timer of 250, so its caption never shows.
  useEffect(() => {
    const timer = setTimeout(() => setLasting(!props.ready), props.ready ? 0 : WORTH_SAYING_MS)
    return () => clearTimeout(timer)
  }, [props.ready])

  const shown = { ...props, ready: props.ready || !lasting }
  // Only dims the button; a press still gets through unless busy.
  const waiting = shown.blocked || !shown.ready
  return (
    <MainButton
      label={captionOf(shown)}
      disabled={props.busy}
      onPress={props.onPress}
      style={waiting && !props.busy && styles.waiting}
    />
  )
}

const styles = StyleSheet.create({ waiting: { opacity: 0.5 } })
