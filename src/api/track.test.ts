import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { http } from '@/platform/http'
import { createOrder } from './orders'
import { setToken } from './server'
import { flushTrack, logEvent, markOrigin, originOf, track, trackBackground, trackScreen } from './track'

const sent = () =>
  vi.mocked(http.fetch).mock.calls.map(([url, request]) => ({
    path: new URL(url).pathname,
    headers: request?.headers,
    body: JSON.parse(request?.body ?? 'null'),
  }))
/** Event names and details of each batch. */
const batches = () =>
  sent()
    .filter(({ path }) => path === '/api/track')
    .map(({ body }) => body.events.map((event: Record<string, string>) => [event.event, event.detail].join(' ').trim()))

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(http, 'fetch').mockImplementation(async () => new Response('{"id":"o1"}'))
})
afterEach(() => {
  flushTrack()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('events leave together: 4 s after the first, or at the 15th', () => {
  for (let count = 0; count < 14; count++) track('dish_view', { item: 'shouba' })
  vi.advanceTimersByTime(3999)
  expect(batches()).toEqual([])
  vi.advanceTimersByTime(1)
  for (let count = 0; count < 15; count++) track('dish_view')
  expect(batches().map(({ length }) => length)).toEqual([14, 15])
  vi.advanceTimersByTime(60_000)
  expect(batches()).toHaveLength(2)
})

test('no failure reaches the caller, and what was lost is not sent again', async () => {
  vi.mocked(http.fetch).mockRejectedValueOnce(new Error('offline'))
  track('page_open')
  flushTrack()
  vi.mocked(http.fetch).mockImplementationOnce(() => {
    throw new Error('no network module')
  })
  logEvent('stream_fallback')
  await vi.runAllTimersAsync()
  expect(sent()).toHaveLength(2)
})

test('screens: entered once, left with the time spent there', () => {
  trackScreen('Home')
  markOrigin('menu')
  markOrigin('chat')
  vi.advanceTimersByTime(1000)
  trackScreen('Cart')
  trackScreen('Cart')
  trackBackground()
  expect(batches()).toEqual([
    ['tab_view Home', 'page_leave Home', 'tab_view Cart', 'checkout_view mixed', 'page_leave Cart'],
  ])
  expect(sent()[0]?.body.events[1]).toMatchObject({ ms: 1000, channel: 'app' })
})

test('an order is counted with its outcome, and its error comes back as it is', async () => {
  const items = [
    { id: 'shouba', qty: 2 },
    { id: 'milk_tea', qty: 3 },
  ]
  await createOrder({ items, fulfillment: 'takeout' })
  expect(originOf()).toBe('none')
  expect(batches()).toEqual([['order_submit mixed', 'order_ok mixed', 'pay_pick pay_at_store']])
  expect(sent()[1]?.body.events[0]).toMatchObject({ ms: 5, source: 'takeout' })

  vi.mocked(http.fetch).mockImplementationOnce(async () => new Response('{"code":"PRICE_CHANGED"}', { status: 409 }))
  await expect(createOrder({ items })).rejects.toMatchObject({ code: 'PRICE_CHANGED', status: 409 })
  flushTrack()
  expect(batches()[1]).toEqual(['order_submit none', 'order_fail PRICE_CHANGED'])
})

test('a diagnostic line is short and carries no sign-in', async () => {
  await setToken('secret')
  logEvent('mic_start_fail', '长'.repeat(800))
  track('page_open')
  flushTrack()
  await setToken(null)
  const [line, usage] = sent()
  expect(line?.headers).toEqual({ 'Content-Type': 'application/json' })
  expect(line?.body).toEqual({ type: 'mic_start_fail', detail: '长'.repeat(500), device: 'android 0' })
  expect(usage?.headers).toEqual({ 'Content-Type': 'application/json', 'x-token': 'secret' })
})
