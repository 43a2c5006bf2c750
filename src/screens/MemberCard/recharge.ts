import type { StoredValueSummary } from '@/api/storedValue'
import { yuanOfCents } from '@/lib/money'
import { nativePayReady, PROVIDER_NAMES, type Provider } from '@/services/ordering/payment'

// What can be recharged, how, and how the card words it.

export const RECHARGE_AMOUNTS = [5000, 10_000, 20_000, 50_000] as const

export const RECHARGE_PROVIDERS: Provider[] = ['wechat', 'alipay']

const STATUS: Record<string, string> = {
  created: '创建中',
  pending: '待支付',
  succeeded: '已到账',
  failed: '支付失败',
  timed_out: '已超时',
}

export const statusLabel = (status = ''): string => (Object.hasOwn(STATUS, status) && STATUS[status]) || status

/** "¥ 12.50"; a negative amount keeps its sign behind the blank. */
export const moneyText = (cents: number | null | undefined): string => `¥ ${yuanOfCents(cents ?? 0)}`

/** `closed` by the restaurant; `missing` on this phone; `sandbox` moves nobody's money. */
type Way = 'closed' | 'missing' | 'sandbox' | 'open'

export function wayOf(
  recharge: StoredValueSummary['recharge'],
  provider: Provider,
  isReady: (provider: Provider) => boolean = nativePayReady,
): Way {
  if (!recharge?.enabled || !recharge.providers?.[provider]?.available) return 'closed'
  if (recharge.sandbox) return 'sandbox'
  return isReady(provider) ? 'open' : 'missing'
}

const WAYS = { missing: '原生组件待接入', sandbox: '沙箱可用', open: '已开通' }

/** The small text beside a provider's name. */
export const wayNote = (way: Way, reason?: string): string => (way === 'closed' ? reason || '即将开放' : WAYS[way])

export function actionLabel(way: Way, provider: Provider, cents: number): string {
  const { short } = PROVIDER_NAMES[provider]
  if (way === 'closed') return `${short}支付未开通`
  return way === 'missing' ? `${short}支付即将开放` : `充值 ${moneyText(cents)}`
}

/** Why a way can't be taken; null for one that can. */
export const refusalOf = (way: Way): string | null =>
  way === 'closed'
    ? '发卡主体、商户号和正式退款规则确认后开放真实充值。当前按钮保留说明入口，不会模拟支付成功。'
    : way === 'missing'
      ? '当前候选包尚未接入对应平台的官方原生支付组件。生产充值总开关应继续关闭，待商户主体确认后接入并完成真机验收。'
      : null
