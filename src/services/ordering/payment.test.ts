/*
 * Drives the payment flow against scripted servers and a payment bridge whose answers the tests
 * set, to pin when an order counts as paid, which keys open payments and how long the flow waits
 * for the payment app. The bridge and the set of app-state listeners are shared by mocks and
 * tests, so a test can change the one and call the other directly. Time is faked, so a test has to
 * advance it wherever the flow pauses. The count of failed payments lives in the module from test
 * to test, so tests that cause failures use an order id of their own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PaymentAttempt } from '@/api/orders'
import { errorText } from '@/lib/errorText'
import type { PaymentBridge } from '@/native/contract'
import type { AppStateName } from '@/platform/contract'
import { launchNativePay, nativePayReady, type PaymentApi, payOrderOnline } from './payment'

/**
 * vi.mock is lifted above the imports, so what its factory uses has to be hoisted too. The object
 * stays the same throughout, and the flow looks up the method at launch, so one that is set later
 * still counts.
 */
const bridge = vi.hoisted(() => ({}) as PaymentBridge)
vi.mock('@/native/paymentBridge', () => ({ paymentBridge: bridge }))
/**
 * Calling these listeners plays a change of app state; an empty set afterwards shows that the wait
 * has unsubscribed.
 */
const watching = vi.hoisted(() => new Set<(state: AppStateName) => void>())
vi.mock('@/platform/appStates', () => ({
  appStates: {
    onChange(listener: (state: AppStateName) => void) {
      watching.add(listener)
      return () => watching.delete(listener)
    },
  },
}))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const ALIPAY = { mode: 'alipay_app', orderStr: 'signed' }

/** A server whose payments have these states, one after another; "-" is a request that fails. */
function server(created: string[], synced: string[] = [], app_payload: Record<string, unknown> = ALIPAY) {
  const keys: string[] = []
  let syncs = 0
  const api: PaymentApi = {
    createOrderPayment: async ({ idempotencyKey }) => {
      keys.push(idempotencyKey)
      // An empty string or a used-up list gives a payment without a status, which counts as open,
      // not as failed.
      return { attempt: { id: `a${keys.length}`, status: created.shift() || undefined, app_payload } }
    },
    syncOrderPayment: async (_order, id) => {
      syncs++
      const status = synced.shift()
      // A used-up list fails like "-", so a server given no sync states is one that cannot be
      // reached.
      if (!status || status === '-') throw new Error('no network')
      return { attempt: { id, status } }
    },
    completeSandboxOrderPayment: async () => ({}),
  }
  return { api, keys, syncs: () => syncs }
}

async function payWith({ api }: ReturnType<typeof server>, answer: object = { resultStatus: '9000' }, id = 'o1') {
  bridge.payAlipayApp = async () => answer
  const result = payOrderOnline({ id }, 'alipay', api)
  // Covers the pauses of 1.5 seconds between three syncs. The app has answered at once, so the
  // silence limit plays no part.
  await vi.advanceTimersByTimeAsync(10_000)
  return result
}

test('the server has the last word on whether the money came', async () => {
  // The failed second request uses up a round without ending the polling; the third brings the
  // money.
  const slow = server([''], ['pending', '-', 'succeeded'])
  expect(await payWith(slow)).toEqual({ paid: true, status: 'succeeded', resultStatus: '9000', cancelled: false })
  const silent = server([''])
  expect(await payWith(silent)).toMatchObject({ paid: false, status: 'pending' })
  expect(silent.syncs()).toBe(3)
  // After a cancel the server is asked in one round instead of three. The code is a number here
  // and still matches, since it is compared as text.
  const cancelled = server(['pending'], ['pending'])
  expect(await payWith(cancelled, { resultStatus: 6001 })).toMatchObject({ paid: false, cancelled: true })
  expect(cancelled.syncs()).toBe(1)
})

/** A server that keeps one payment for each key. */
function keepingServer() {
  const attempts = new Map<string, PaymentAttempt>()
  const api: PaymentApi = {
    createOrderPayment: async ({ idempotencyKey: key }) => {
      // The key is also the id, so a sync finds the payment that its key opened. A known key gives
      // the same object back, with whatever status it has by now.
      const attempt = attempts.get(key) ?? { id: key, status: 'pending', app_payload: ALIPAY }
      attempts.set(key, attempt)
      return { attempt }
    },
    syncOrderPayment: async (_order, id) => ({ attempt: attempts.get(id) }),
    completeSandboxOrderPayment: async () => ({}),
  }
  const end = (status: string) => {
    for (const attempt of attempts.values()) if (attempt.status === 'pending') attempt.status = status
  }
  return { api, end, payable: () => [...attempts.values()].filter(({ status }) => status === 'pending').length }
}

test('however often a guest turns back, and the app is killed, one payment can be paid', async () => {
  const { api, end, payable } = keepingServer()
  const press = async (answer: () => Promise<unknown>) => {
    bridge.payAlipayApp = answer
    // The fresh module starts with an empty failure count, like an app that was killed, while the
    // one imported above keeps its count from press to press.
    vi.resetModules()
    const fresh = await import('./payment')
    for (const pay of [payOrderOnline, fresh.payOrderOnline]) {
      // Caught at once, because a press whose app fails rejects while the timers are still being
      // advanced.
      const result = pay({ id: 'o2' }, 'alipay', api).catch(() => {})
      await vi.advanceTimersByTimeAsync(10_000)
      await result
      expect(payable()).toBe(1)
    }
  }
  // In the last round the old module tries pay-o2-2, finds it closed and opens pay-o2-3. The fresh
  // one starts at pay-o2 and walks through -2 to the same -3, so both end at one open payment.
  for (let failures = 0; failures < 3; failures++) {
    await press(async () => ({ resultStatus: '6001' }))
    await press(() => Promise.reject(new Error('没有安装支付宝')))
    end('closed')
  }
})

test('a guest who is back waits ten seconds for the payment app, whose later answer still counts', async () => {
  const { api, end, payable } = keepingServer()
  const answers: ((answer: object) => void)[] = []
  bridge.payAlipayApp = () => new Promise((resolve) => void answers.push(resolve))
  /** To the payment app for a minute, and back. */
  const visit = async () => {
    for (const listener of watching) listener('background')
    await vi.advanceTimersByTimeAsync(60_000)
    for (const listener of watching) listener('active')
    // Nine seconds stay below the limit of ten, and the next trip to the background clears the
    // timer, so two visits do not add up.
    await vi.advanceTimersByTimeAsync(9000)
  }
  const press = async () => {
    const over = vi.fn()
    const result = payOrderOnline({ id: 'o4' }, 'alipay', api).finally(over)
    // Lets the flow reach the payment app and start listening before the visit plays its states.
    await vi.advanceTimersByTimeAsync(0)
    await visit()
    await visit()
    expect(over).not.toHaveBeenCalled()
    // The first second completes the silence; the rest leaves room for three syncs with 1.5
    // seconds between them.
    await vi.advanceTimersByTimeAsync(5000)
    return result
  }
  const first = await press()
  // The first press is no longer running, so the second opens the app again, but with the same key
  // and thus the same payment.
  expect([first, await press()]).toMatchObject([{ paid: false, cancelled: false }, { paid: false }])
  expect([answers.length, payable(), watching.size]).toEqual([2, 1, 0])

  end('succeeded')
  // The late answer makes the flow ask the server again, and that reply decides what `late` gives.
  answers[0]?.({ resultStatus: '9000' })
  expect(await first.late).toBe(true)
})

test('payments that fail at once are not opened for ever, and do not keep the next press from paying', async () => {
  // The first press opens pay-o3 to pay-o3-5 and gives up. The second goes on with -6 and -7,
  // which fail too, and gets an open payment under -8, hence eight different keys.
  const broken = server(Array(7).fill('failed'), ['succeeded'])
  const press = () => payWith(broken, undefined, 'o3')
  expect(await press()).toMatchObject({ paid: false, status: 'failed' })
  expect(await press()).toMatchObject({ paid: true })
  expect(new Set(broken.keys).size).toBe(8)
})

test('a payment that the component has failed with, and the server has got, is paid', async () => {
  // After a failure there is one round of asking, and success there outweighs the error; with
  // another status the press would reject.
  const { api } = server([''], ['succeeded'])
  bridge.payAlipayApp = () => Promise.reject(new Error('网络断了'))
  expect(await payOrderOnline({ id: 'o1' }, 'alipay', api)).toMatchObject({ paid: true })
})

test('an order is paid once, whoever asks for it', async () => {
  const paid = server(['succeeded'])
  expect(await payWith(paid)).toMatchObject({ paid: true, resultStatus: '' })
  const sandbox = server([''], [], { mode: 'sandbox' })
  // The second call comes while the first is running and gets the same promise, so one payment is
  // opened. The empty sandbox reply counts as succeeded.
  const both = [
    payOrderOnline({ id: 'o1' }, 'wechat', sandbox.api),
    payOrderOnline({ id: 'o1' }, 'wechat', sandbox.api),
  ]
  expect(await Promise.all(both)).toMatchObject([{ paid: true, resultStatus: 'sandbox' }, { paid: true }])
  expect(sandbox.keys).toHaveLength(1)
})

// The bridge is null in each row, so the first three messages show that the payload is checked
// before the component. An explicit null does not bring in the default bridge, as undefined would.
test.each([
  ['alipay', null, '服务端没有返回支付参数'],
  ['alipay', { ...ALIPAY, orderStr: ' ' }, '支付宝支付参数不完整'],
  ['wechat', ALIPAY, '微信支付参数类型不匹配'],
  ['wechat', { mode: 'wechat_app' }, '当前版本还没接入支付组件，请先选到店付'],
] as const)('%s is not opened with %o', async (provider, payload, message) => {
  await expect(launchNativePay(provider, payload, null)).rejects.toThrow(message)
})

test.each([
  [new Error('没有安装支付宝'), '没有安装支付宝'],
  [new Error(), '请稍后再试'],
])('what the payment component fails with is what the guest reads: %s', async (error, text) => {
  const bridge = { payAlipayApp: () => Promise.reject(Object.assign(error, { code: 'NO_APP' })) }
  const failure = await launchNativePay('alipay', ALIPAY, bridge).catch((reason) => reason)
  expect(errorText(failure)).toBe(text)
  expect(failure).toMatchObject({ code: 'NO_APP' })
})

test('a provider can be used when its app can', () => {
  const payAlipayApp = async () => ({})
  const broken = () => {
    throw new Error()
  }
  expect(nativePayReady('alipay', null)).toBe(false)
  // Without getAvailability the method alone is enough. With it, `available` has to be exactly
  // true, so a missing entry or a throw means no.
  expect(nativePayReady('alipay', { payAlipayApp })).toBe(true)
  expect(nativePayReady('wechat', { payAlipayApp })).toBe(false)
  expect(nativePayReady('alipay', { payAlipayApp, getAvailability: () => ({ alipay: { available: true } }) })).toBe(
    true,
  )
  expect(nativePayReady('alipay', { payAlipayApp, getAvailability: () => ({}) })).toBe(false)
  expect(nativePayReady('alipay', { payAlipayApp, getAvailability: broken })).toBe(false)
})
