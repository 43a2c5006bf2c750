import { fmtClock } from '@/lib/clock'
import { fieldsOf, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import type { OrderActivityState, WidgetState } from '@/native/doujuanNative'

// What the widget and the live activities show, as plain rules.

/** The part of the alarm plan that matters here. */
export interface WakePlan {
  wakeOn?: boolean
  wakeHour?: number
  wakeMinute?: number
}

/** The part of the followed order that matters here. */
export interface FollowedOrder {
  id: string
  pickup_no: string
  status: string
  items: readonly unknown[]
}

export interface Note {
  title?: string
  at?: number | null
  done?: boolean
}

/** A live activity lasts no longer than this. */
const WAKE_ACTIVITY_MAX_MS = (11 * 60 + 59) * 60_000
const MINUTE_MS = 60_000

/** The next time at which the alarm rings: today if that is still to come, else tomorrow. */
function nextWakeAt(plan: WakePlan | null, now: number): number | null {
  const hour = plan?.wakeHour
  if (!plan?.wakeOn || hour === undefined || !Number.isFinite(hour)) return null
  const wake = new Date(now)
  wake.setHours(hour, plan.wakeMinute ?? 0, 0, 0)
  if (wake.getTime() <= now) wake.setDate(wake.getDate() + 1)
  return wake.getTime()
}

export type WakeActivityPlan = { action: 'start'; wakeAt: number } | { action: 'end' } | { action: 'none' }

export function wakeActivityPlan(plan: WakePlan | null, now: number): WakeActivityPlan {
  const wakeAt = nextWakeAt(plan, now)
  if (wakeAt === null) return { action: 'end' }
  return wakeAt - now <= WAKE_ACTIVITY_MAX_MS ? { action: 'start', wakeAt } : { action: 'none' }
}

const dishOf = (items: FollowedOrder['items']): string => {
  const names = items.map(fieldsOf).map(({ name, dish_name, title }) => textOf(name || dish_name || title))
  // "酸奶（大杯）" is "酸奶" to someone who waits for it.
  const name = names.find(Boolean) ?? ''
  return name.replace(/（[^（）]*）|\([^()]*\)/g, '').trim() || '你的餐'
}

/** null when there is nothing to wait for. */
export function orderActivityState(
  order: FollowedOrder | null,
  ahead: number | null,
  etaMin: number | null,
): OrderActivityState | null {
  if (!order?.id || order.status === 'done' || order.status === 'cancelled') return null
  const status = order.status || 'placed'
  const dish = dishOf(order.items)
  const eta = etaMin !== null && Number.isFinite(etaMin) ? Math.max(1, Math.round(etaMin)) : -1
  const known = eta > 0
  const lineOf = () => {
    if (status === 'ready') return `做好啦！取餐号${order.pickup_no}`
    if (status === 'making') return known ? `${dish}在做了，还有${eta}分钟` : `${dish}在做了`
    return known ? `${dish}还有${eta}分钟` : `${dish}排上队了`
  }
  return {
    orderId: order.id,
    pickupNo: order.pickup_no,
    title: '岚禾',
    status,
    etaMinutes: status === 'ready' ? 0 : eta,
    ahead: ahead !== null && Number.isFinite(ahead) ? ahead : -1,
    line: lineOf(),
  }
}

export function buildWidgetState({
  plan,
  weather,
  notes,
  call,
  order,
  now,
}: {
  plan: WakePlan | null
  weather: string
  notes: readonly Note[]
  call: string
  order: OrderActivityState | null
  now: number
}): WidgetState {
  const wakeAt = nextWakeAt(plan, now)
  const coming = notes
    .flatMap((note) =>
      note && !note.done && note.at && note.at > now ? [{ title: note.title ?? '', at: note.at }] : [],
    )
    .sort((a, b) => a.at - b.at)[0]
  return {
    call: call || '主人',
    wakeAt,
    wakeText: wakeAt === null ? null : fmtClock(plan?.wakeHour ?? 0, plan?.wakeMinute ?? 0),
    weather: cutText(weather, 40) || null,
    note: coming ? { title: cutText(coming.title, 30), at: coming.at } : null,
    order: order && {
      pickupNo: order.pickupNo || null,
      status: order.status,
      line: order.line || null,
      etaAt: order.etaMinutes > 0 ? now + order.etaMinutes * MINUTE_MS : null,
      updatedAt: now,
    },
    updatedAt: now,
  }
}
