import { DoujuanNative, type OrderActivityState } from '@/native/doujuanNative'
import type { Unsubscribe } from '@/platform/contract'
import { notifications } from '@/platform/notifications'
import { GUEST, type Identity } from '@/services/account/identity'
import {
  buildWidgetState,
  type FollowedOrder,
  type Note,
  orderActivityState,
  type WakeActivityPlan,
  type WakePlan,
  wakeActivityPlan,
} from './nativeStates'

export type { Note } from './nativeStates'

// Keeps the widget and the live activities in step with the app. Where the native side is absent only
// the wake notification's breakfast button has an effect. Nothing here ever fails its caller.

/** Category of the wake notifications, which gives them the breakfast button. */
export const WAKE_CATEGORY = 'doujuan-wake'
export const ACTION_BREAKFAST = 'order_breakfast'

/** What the bridge asks the companion, whose code it can't import. A source that was not set counts as empty. */
export interface NativeSources {
  alarmPlan(): Promise<WakePlan | null>
  /** Today's weather in one line, or "". */
  weatherLine(): Promise<string>
  butlerNotes(identity: Identity): Promise<readonly Note[]>
  /** The user's own form of address, or "". */
  call(): string
  petText(text: string): string
  /** Every saved change of the alarm plan. */
  onAlarmChange(listener: (plan: WakePlan) => void): Unsubscribe
  onButlerChange(listener: () => void): Unsubscribe
}

let sources: Partial<NativeSources> = {}

export function setNativeSources(given: Partial<NativeSources>): void {
  sources = { ...sources, ...given }
}

let identity: Identity = GUEST
let started = false
let lastOrder: OrderActivityState | null = null
/** What the order's live activity last showed; "" while there is none. */
let shownOrder = ''

const orNone = <T>(read: Promise<T> | undefined, none: T): Promise<T> =>
  read?.catch(() => none) ?? Promise.resolve(none)

export function initDoujuanNative(): void {
  if (started) return
  started = true
  const breakfast = { id: ACTION_BREAKFAST, title: '给我点个早点', opensApp: true }
  notifications.setCategory(WAKE_CATEGORY, [breakfast]).catch(() => {})
  sources.onAlarmChange?.((plan) => void syncWidget().then(() => syncWakeActivity(plan)))
  if (DoujuanNative.available) sources.onButlerChange?.(() => void syncWidget())
}

export function setNativeIdentity(next: Identity): void {
  identity = next || GUEST
  void syncWidget()
}

export function onForeground(): void {
  void syncWidget()
  void syncWakeActivity()
}

/** Whether the widget took a new state. */
export async function syncWidget(): Promise<boolean> {
  if (!DoujuanNative.available) return false
  try {
    const [plan, weather, notes] = await Promise.all([
      orNone(sources.alarmPlan?.(), null),
      orNone(sources.weatherLine?.(), ''),
      orNone(sources.butlerNotes?.(identity), []),
    ])
    const call = sources.call?.() ?? ''
    return DoujuanNative.setWidgetState(
      buildWidgetState({ plan, weather, notes, call, order: lastOrder, now: Date.now() }),
    )
  } catch {
    return false
  }
}

export async function syncWakeActivity(given?: WakePlan): Promise<WakeActivityPlan | null> {
  if (!DoujuanNative.available) return null
  try {
    const plan = wakeActivityPlan(given ?? (await orNone(sources.alarmPlan?.(), null)), Date.now())
    if (plan.action === 'start') {
      const line = '豆卷睡着了，到点叫主人'
      await DoujuanNative.startWakeActivity(plan.wakeAt, sources.petText?.(line) ?? line, sources.call?.() || '主人')
    } else {
      await DoujuanNative.endWakeActivity()
    }
    return plan
  } catch {
    return null
  }
}

const keyOf = (state: OrderActivityState | null) =>
  state ? [state.orderId, state.status, state.etaMinutes].join('|') : ''

/** Call this at every change of the watched order, of the orders before it and of the estimated wait. */
export async function syncOrderActivity(
  order: FollowedOrder | null,
  ahead: number | null,
  etaMin: number | null,
): Promise<void> {
  if (!DoujuanNative.available) return
  const state = orderActivityState(order, ahead, etaMin)
  const changed = keyOf(state) !== keyOf(lastOrder)
  lastOrder = state
  if (changed) void syncWidget()
  try {
    if (state) {
      const key = `${keyOf(state)}|${state.ahead}`
      if (key === shownOrder) return
      const begun = shownOrder.startsWith(`${state.orderId}|`)
      shownOrder = key
      const { orderId, status, etaMinutes, line } = state
      if (begun) await DoujuanNative.updateOrderActivity(orderId, { status, etaMinutes, ahead: state.ahead, line })
      else await DoujuanNative.startOrderActivity(state)
    } else if (shownOrder) {
      const fetched = order?.status === 'done'
      const last = fetched ? { status: 'done', etaMinutes: 0, ahead: -1, line: '取到啦，慢慢吃' } : null
      await DoujuanNative.endOrderActivity(order?.id ?? '', last, fetched ? 60 : 0)
      shownOrder = ''
    }
  } catch {
    // The next change tries again.
  }
}

export const endWakeActivity = (): Promise<unknown> => DoujuanNative.endWakeActivity().catch(() => 0)
export const consumeLaunch = (): string | null => DoujuanNative.consumeLaunch()
export const addLaunchListener = (listener: (link: string) => void) => DoujuanNative.addLaunchListener(listener)
