import type {
  completeSandboxOrderPayment,
  createOrderPayment,
  OrderRecord,
  PaymentAttempt,
  syncOrderPayment,
} from '@/api/orders'
import { ToldError } from '@/lib/errorText'
import { pollUntil } from '@/lib/pause'
import { type Fields, fieldsOf, isFields, textOf } from '@/lib/shape'
import { paymentBridge } from '@/native/paymentBridge'
import { appStates } from '@/platform/appStates'

// Paying online: the server opens a payment, the phone's payment component runs the provider's app, and
// the server says in the end whether the money came.

export type Provider = 'alipay' | 'wechat'

export const PROVIDER_NAMES: Record<Provider, { name: string; short: string }> = {
  alipay: { name: '支付宝', short: '支付宝' },
  wechat: { name: '微信支付', short: '微信' },
}

export interface PayResult {
  paid: boolean
  /** The last that the server said of the payment. */
  status: string
  /** What the provider's app answered; "sandbox" without one. */
  resultStatus: string
  /** The guest turned back in the provider's app. */
  cancelled: boolean
  /** Given while the provider's app has not answered: whether the order is paid once it does. Never rejects. */
  late?: Promise<boolean>
}

export interface PaymentApi {
  createOrderPayment: typeof createOrderPayment
  syncOrderPayment: typeof syncOrderPayment
  completeSandboxOrderPayment: typeof completeSandboxOrderPayment
}

const FAILED = ['failed', 'closed', 'expired', 'cancelled', 'timeout']
const CANCELLED = { alipay: '6001', wechat: '-2' }
const MOST_OPENED = 5
const SYNCS = 3
const SYNC_EVERY_MS = 1500
const SILENT_FOR_MS = 10_000

const methodOf = (provider: Provider) => (provider === 'wechat' ? 'payWechatApp' : 'payAlipayApp')

/** Whether this phone can pay with a provider's app. */
export function nativePayReady(provider: Provider, bridge = paymentBridge): boolean {
  if (typeof bridge?.[methodOf(provider)] !== 'function') return false
  if (!bridge.getAvailability) return true
  try {
    return fieldsOf(fieldsOf(bridge.getAvailability())[provider]).available === true
  } catch {
    return false
  }
}

/** Hands a payment of the server to the provider's app; gives that app's answer. */
export async function launchNativePay(provider: Provider, payload: unknown, bridge = paymentBridge): Promise<unknown> {
  if (!isFields(payload)) throw new ToldError('服务端没有返回支付参数')
  const { mode, orderStr } = payload
  if (provider === 'alipay' && (mode !== 'alipay_app' || !textOf(orderStr).trim())) {
    throw new ToldError('支付宝支付参数不完整')
  }
  if (provider === 'wechat' && mode !== 'wechat_app') throw new ToldError('微信支付参数类型不匹配')
  const method = methodOf(provider)
  if (!bridge?.[method]) throw new ToldError('当前版本还没接入支付组件，请先选到店付')
  try {
    return await bridge[method](payload)
  } catch (error) {
    // The component is ours, and speaks to the guest: that the provider's app is not installed, for one.
    const { message, code } = fieldsOf(error)
    throw Object.assign(new ToldError(textOf(message) || '请稍后再试'), { code })
  }
}

/**
 * What a provider's app answers; undefined when the guest has been back from it for a while. Some of these apps never
 * answer, as when the guest leaves them by the phone's home button.
 */
export async function untilBack<T>(answer: Promise<T>): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined
  let stop = () => {}
  const back = new Promise<undefined>((giveUp) => {
    stop = appStates.onChange((state) => {
      clearTimeout(timer)
      if (state === 'active') timer = setTimeout(() => giveUp(undefined), SILENT_FOR_MS)
    })
  })
  try {
    return await Promise.race([answer, back])
  } finally {
    clearTimeout(timer)
    stop()
  }
}

const hasFailed = (status = '') => FAILED.includes(status)

/** Payments of each order that the server has called failed in this run. */
const failures = new Map<string, number>()

/**
 * For the same key the server gives the payment that was opened before; a new key is used only after a failed one.
 * The keys are counted, so an order never has two payments that can be paid, even if a reply or the whole run of the
 * app was lost. After `MOST_OPENED` payments that failed at once, a press gives up; the next press goes on.
 */
async function openAttempt(orderId: string, provider: Provider, api: PaymentApi): Promise<PaymentAttempt> {
  for (let opened = 1; ; opened++) {
    const failed = failures.get(orderId) ?? 0
    const idempotencyKey = failed ? `pay-${orderId}-${failed + 1}` : `pay-${orderId}`
    const { attempt } = await api.createOrderPayment({ orderId, provider, idempotencyKey })
    if (!attempt) throw new ToldError('服务端没有返回支付单')
    if (!hasFailed(attempt.status)) return attempt
    failures.set(orderId, failed + 1)
    if (opened === MOST_OPENED) return attempt
  }
}

async function pay(orderId: string, provider: Provider, api: PaymentApi): Promise<PayResult> {
  const attempt = await openAttempt(orderId, provider, api)
  const result = (status = 'pending', resultStatus = '', cancelled = false): PayResult => ({
    paid: status === 'succeeded',
    status,
    resultStatus,
    cancelled,
  })
  if (attempt.status === 'succeeded' || hasFailed(attempt.status)) return result(attempt.status)
  if (attempt.app_payload?.mode === 'sandbox') {
    const reply = await api.completeSandboxOrderPayment(orderId, attempt.id, 'succeeded')
    return result(reply.attempt?.status || 'succeeded', 'sandbox')
  }

  let failure: unknown
  const launched = launchNativePay(provider, attempt.app_payload).then(fieldsOf, (error) => {
    failure = error
    return {}
  })

  // The provider's app only says what it showed. Whether the money came, the server knows, soon after. It is
  // asked after a failure too: it may only then learn that this payment is dead, and that it needs a new one.
  async function askServer(answer: Fields): Promise<PayResult> {
    const resultStatus = textOf(answer.resultStatus) || textOf(answer.errCode)
    const cancelled = resultStatus === CANCELLED[provider]
    let { status } = attempt
    await pollUntil(
      async () => {
        status = (await api.syncOrderPayment(orderId, attempt.id)).attempt?.status ?? status
        return status
      },
      (now) => now === 'succeeded' || hasFailed(now),
      { rounds: cancelled || failure ? 1 : SYNCS, pauseMs: SYNC_EVERY_MS },
    )
    if (failure && status !== 'succeeded') throw failure
    return result(status, resultStatus, cancelled)
  }

  const answer = await untilBack(launched)
  if (answer) return askServer(answer)
  const asked = await askServer({})
  if (asked.paid) return asked
  const late = launched.then(askServer).then(
    ({ paid }) => paid,
    () => false,
  )
  return { ...asked, late }
}

/** Payments that are running, by what they pay for. */
const running = new Map<string, Promise<PayResult>>()

/** Pays a placed order. While a payment of the same order runs, everyone who asks gets that one. */
export function payOrderOnline(
  order: Pick<OrderRecord, 'id'> | null | undefined,
  provider: Provider,
  api: PaymentApi,
): Promise<PayResult> {
  const id = order?.id
  if (!id) return Promise.reject(new ToldError('订单不存在'))
  const known = running.get(id)
  if (known) return known
  const payment = pay(id, provider, api).finally(() => running.delete(id))
  running.set(id, payment)
  return payment
}
