import { randomPart, timePart } from '@/lib/ids'
import { cutText } from '@/lib/text'
import { device } from '@/platform/device'
import { http } from '@/platform/http'
import { json } from './request'
import { BASE_URL, getToken } from './server'

// Two ways to tell the server something without waiting for it: what people do (counted, in batches)
// and what went wrong on the phone (one line at a time). Neither ever fails its caller, and neither
// repeats a send that failed.

export interface TrackFields {
  detail?: string
  item?: string
  source?: string
  ms?: number
  ok?: 0 | 1
}

interface TrackEvent extends TrackFields {
  event: string
  session: string
  channel: 'app'
}

const BATCH = 15
const BATCH_AFTER_MS = 4000
const LONGEST_DETAIL = 500

const session = `s${randomPart()}${timePart()}`

let queue: TrackEvent[] = []
let timer: ReturnType<typeof setTimeout> | undefined

function send(path: string, headers: Record<string, string>, body: object): void {
  try {
    http
      .fetch(BASE_URL + path, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', ...headers },
        body: json(body),
      })
      // Read to its end, the reply frees its connection for the next request.
      .then((reply) => reply.text())
      .catch(() => {})
  } catch {
    // What can't be sent is lost.
  }
}

export function track(event: string, fields: TrackFields = {}): void {
  queue.push({ event, session, channel: 'app', ...fields })
  if (queue.length >= BATCH) flushTrack()
  else timer ??= setTimeout(flushTrack, BATCH_AFTER_MS)
}

export function flushTrack(): void {
  clearTimeout(timer)
  timer = undefined
  if (!queue.length) return
  const events = queue
  queue = []
  const token = getToken()
  send('/api/track', token ? { 'x-token': token } : {}, { platform: 'android', events })
}

let screen = ''
let enteredAt = Date.now()

/** Call this with the current route's name at every change of the navigator. */
export function trackScreen(name: string | undefined): void {
  if (!name || name === screen) return
  if (screen) track('page_leave', { detail: screen, ms: Date.now() - enteredAt })
  screen = name
  enteredAt = Date.now()
  track('tab_view', { detail: name })
  if (name === 'Cart') track('checkout_view', { detail: originOf() })
}

/** Call this when the app goes to the background: reports the time on the current screen and starts it again from 0. */
export function trackBackground(): void {
  if (screen) track('page_leave', { detail: screen, ms: Date.now() - enteredAt, source: 'background' })
  enteredAt = Date.now()
  flushTrack()
}

// Where the dishes of the present basket came from.
let origin = ''

export function markOrigin(from: string): void {
  origin = !origin || origin === from ? from : 'mixed'
}

export function clearOrigin(): void {
  origin = ''
}

export const originOf = (): string => origin || 'none'

interface TrackedSubmit {
  items: { qty: number }[]
  source?: string
  fulfillment?: string
  paymentMethod?: string
}

/** Counts an order and its outcome; the order's own promise comes back as it is. */
export function trackOrder<T>(order: TrackedSubmit, request: Promise<T>): Promise<T> {
  const detail = originOf()
  const source = order.fulfillment || order.source || 'app_menu'
  const ms = order.items.reduce((sum, item) => sum + (Number(item.qty) || 0), 0)
  track('order_submit', { detail, source, ms })
  void request.then(
    () => {
      track('order_ok', { detail, source })
      track('pay_pick', { detail: order.paymentMethod || 'pay_at_store' })
      clearOrigin()
      flushTrack()
    },
    (error: { code?: unknown } | null) =>
      track('order_fail', { detail: typeof error?.code === 'string' ? error.code : 'fail', ok: 0 }),
  )
  return request
}

/** One diagnostic line. Callers give codes and counts, never what someone said or typed. */
export function logEvent(type: string, detail: string | number = ''): void {
  send(
    '/api/client-log',
    {},
    {
      type,
      detail: cutText(String(detail), LONGEST_DETAIL),
      device: `android ${device.osVersion}`,
    },
  )
}
