import type { OrderPaymentAvailability } from '@/api/orders'
import type { DineMode } from '@/constants/dineMode'
import type { PaymentMethod } from '@/services/ordering/checkout/payload'
import { nativePayReady, PROVIDER_NAMES, type Provider } from '@/services/ordering/payment'

// The ways to pay: which are open, and which one is chosen.

const DEFAULT_STORE = 'weixizhuang'
/** Parcels are sold by the head office. */
const PARCEL_SELLER = 'hq'

export const PROVIDERS = [
  { key: 'alipay', emoji: '🔵', ...PROVIDER_NAMES.alipay },
  { key: 'wechat', emoji: '🟢', ...PROVIDER_NAMES.wechat },
] as const satisfies { key: Provider; emoji: string; name: string; short: string }[]

export interface OnlineState {
  ok: boolean
  note: string
}

export function onlineState(
  method: Provider,
  availability: OrderPaymentAvailability | null,
  isMember: boolean,
  mode: DineMode,
  isReady: (provider: Provider) => boolean = nativePayReady,
): OnlineState {
  if (!availability?.enabled) return { ok: false, note: '即将开放' }
  if (!isMember) return { ok: false, note: '登录后可用' }
  const seller = mode === 'shipping' ? PARCEL_SELLER : availability.store_id || DEFAULT_STORE
  if (!availability.sellers?.[seller]?.[method]?.available) return { ok: false, note: '即将开放' }
  if (availability.sandbox) return { ok: true, note: '测试环境沙箱支付，不会真扣钱' }
  if (isReady(method)) return { ok: true, note: '付完厨房直接开做' }
  return { ok: false, note: '即将开放（更新 App 后可用）' }
}

/**
 * How this basket is paid. What costs nothing is not paid; a choice made by hand stays, even when it can't
 * be used just now; otherwise the first open way counts.
 */
export function chosenMethod(
  picked: Provider | null,
  allFree: boolean,
  states: Record<Provider, OnlineState>,
): PaymentMethod {
  if (allFree) return 'pay_at_store'
  return picked ?? PROVIDERS.find(({ key }) => states[key].ok)?.key ?? 'pay_at_store'
}
