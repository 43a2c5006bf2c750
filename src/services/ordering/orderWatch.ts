import { type ReactNode, useEffect } from 'react'
import { subscribeBoard } from '@/api/feeds'
import { type BoardSnapshot, fetchBoard } from '@/api/orders'
import { createChain } from '@/lib/chain'
import { isFields } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore, type Readable, useStore } from '@/lib/store'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { auth } from '@/services/account/auth'
import { accountKeys, type Identity, identityOf, type Someone } from '@/services/account/identity'
import { syncOrderActivity } from '@/services/nativeBridge/nativeBridge'
import { readRecord, writeRecord } from '@/services/storage/record'
import { alertReady, ensureNotifyReady } from './readyAlert'
import {
  etaMinutes,
  findOnBoard,
  isRecent,
  isUnpaid,
  mergeTrackedOrder,
  normalizeTrackedOrder,
  ordersAhead,
  type TrackedOrder,
} from './trackedOrder'

const ORDER_KEY = 'lanhe_active_order'
const LET_GO_AFTER_MS = 8000

export interface OrderWatchState {
  /** The one order that is followed. */
  active: TrackedOrder | null
  /** Orders that the kitchen does first; null until the board has told. */
  ahead: number | null
  /** The estimated wait in minutes. */
  etaMin: number | null
}

export interface OrderWatch extends Readable<OrderWatchState> {
  /** Starts to follow an order, or takes news about it. One without an id is ignored. */
  watch(order: unknown): void
  /** The same, unless another order is followed that the kitchen works on. An unpaid one gives way. */
  offer(order: unknown): void
  dismiss(): void
  /** Settles when the order kept on this phone has been looked for. */
  restored(): Promise<void>
  /** Removes what the phone keeps of a deleted account. */
  forget(owner: Identity): Promise<void>
  /** Whose order it is, once that is known, and at every change. */
  follow(user: Someone): void
  /** Follows the signed-in user until the returned function is called. */
  start(): () => void
}

/** Follows the user's order on the pickup board until it is fetched, also across a restart of the app. */
export function createOrderWatch(): OrderWatch {
  const store = createStore<OrderWatchState>({ active: null, ahead: null, etaMin: null })
  const state = store.getSnapshot
  const saveInTurn = createChain()
  let identity: Identity | null = null
  let restoring = Promise.resolve()
  let stopFollowing = () => {}

  const keyOf = (owner: Identity) => `${ORDER_KEY}:${owner}`

  function show(change: Partial<Pick<OrderWatchState, 'active' | 'ahead'>>) {
    const before = state()
    const { active, ahead } = { ...before, ...change }
    store.set({ active, ahead, etaMin: etaMinutes(ahead) })
    const moved = active?.id !== before.active?.id || active?.status !== before.active?.status
    if (moved || ahead !== before.ahead) void syncOrderActivity(active, ahead, etaMinutes(ahead))
  }

  function save(order: TrackedOrder | null) {
    if (!identity) return
    const key = keyOf(identity)
    void saveInTurn(() => (order ? writeRecord(key, order) : storage.remove(key))).catch(() => {})
  }

  /** Shows an order; another one than before also begins to be looked for on the board. */
  function take(order: TrackedOrder) {
    const another = order.id !== state().active?.id
    show(another ? { active: order, ahead: null } : { active: order })
    if (another) followBoard(order.id)
  }

  function followBoard(id: string) {
    stopFollowing()
    let live = true
    let told = false
    let letGo: ReturnType<typeof setTimeout> | undefined
    const current = () => live && state().active?.id === id

    const update = (board: BoardSnapshot) => {
      const { active } = state()
      if (!active || !current()) return
      const mine = findOnBoard(active, board)
      if (!mine) {
        // Its end was not heard, as when the phone slept. It must not keep the next order from being followed.
        if (active.created_at && !isRecent(active)) watch.dismiss()
        return
      }
      const order = mergeTrackedOrder(active, mine)
      const changed = JSON.stringify(order) !== JSON.stringify(active)
      show({ active: changed ? order : active, ahead: ordersAhead(order, mine, board) })
      if (changed) save(order)
      if (order.status === 'ready') alertReady(order, current)
      if (order.status === 'done' || order.status === 'cancelled') {
        letGo ??= setTimeout(() => current() && watch.dismiss(), LET_GO_AFTER_MS)
      }
    }

    const stopFeed = subscribeBoard((board) => {
      told = true
      update(board)
    })
    // What the feed has told is newer than an answer that comes after it.
    fetchBoard().then(
      (board) => told || update(board),
      () => {},
    )
    stopFollowing = () => {
      live = false
      clearTimeout(letGo)
      stopFeed()
    }
  }

  async function restore(owner: Identity) {
    const same = stillSame(
      () => identity,
      () => state().active,
    )
    await saveInTurn(() => storage.remove(ORDER_KEY)).catch(() => {})
    const stored = await saveInTurn(() => readRecord(keyOf(owner), (value) => (isFields(value) ? value : null)))
    if (stored.state !== 'value' || !same()) return
    const order = normalizeTrackedOrder(stored.value)
    if (order.id && isRecent(order)) take(order)
    else save(null)
  }

  const watch: OrderWatch = {
    getSnapshot: state,
    subscribe: store.subscribe,

    watch(given) {
      if (!normalizeTrackedOrder(given).id) return
      const { active } = state()
      const order = mergeTrackedOrder(active, given)
      take(order)
      save(order)
      // Not with every word about it: whoever has just refused would be asked again at the payment.
      if (order.id !== active?.id) void ensureNotifyReady()
    },

    offer(given) {
      const { active } = state()
      if (!active || active.id === normalizeTrackedOrder(given).id || isUnpaid(active)) watch.watch(given)
    },

    dismiss() {
      stopFollowing()
      show({ active: null })
      save(null)
    },

    restored: () => restoring,

    forget(owner) {
      // The next word of the board would store the order again.
      if (owner === identity) stopFollowing()
      return saveInTurn(() => storage.remove(...accountKeys(ORDER_KEY, owner)))
    },

    follow(user) {
      const next = identityOf(user)
      if (next === identity) return
      identity = next
      stopFollowing()
      show({ active: null, ahead: null })
      restoring = restore(next)
    },

    start() {
      // An open app says itself what there is to say.
      notifications.silenceInForeground()
      const followUser = () => {
        const { ready, user } = auth.getSnapshot()
        if (ready) watch.follow(user)
      }
      followUser()
      const stop = auth.subscribe(followUser)
      return () => {
        stop()
        stopFollowing()
      }
    },
  }
  return watch
}

export const orderWatch = createOrderWatch()

export function useOrderWatch(): OrderWatchState
export function useOrderWatch<P>(pick: (state: OrderWatchState) => P): P
export function useOrderWatch(pick: (state: OrderWatchState) => unknown = (state) => state) {
  return useStore(orderWatch, pick)
}

/** Keeps the watched order up to date while it is mounted. */
export function OrderWatchProvider({ children }: { children: ReactNode }) {
  useEffect(() => orderWatch.start(), [])
  return children
}
