import { type ReactNode, useEffect } from 'react'
import { subscribeBoard } from '@/api/feeds'
import type { BoardSnapshot } from '@/api/orders'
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
  isOver,
  isRecent,
  isUnpaid,
  mayStillCome,
  mergeTrackedOrder,
  normalizeTrackedOrder,
  ordersAhead,
  type TrackedOrder,
} from './trackedOrder'

const ORDER_KEY = 'lanhe_active_order'
const LET_GO_AFTER_MS = 8000

export interface OrderWatchState {
  /** Every order that is followed. */
  orders: readonly TrackedOrder[]
  /** The one of them that the app shows; the next takes its place when it ends. */
  active: TrackedOrder | null
  /** Orders that the kitchen does first; null until the board has told. */
  ahead: number | null
  /** The estimated wait in minutes. */
  etaMin: number | null
}

const NONE: OrderWatchState = { orders: [], active: null, ahead: null, etaMin: null }

/** An order, and how many the kitchen does first; null until the board has told. */
export interface SeenOrder {
  order: TrackedOrder
  ahead: number | null
}

interface Followed extends SeenOrder {
  /** The latest board shows it. */
  onBoard: boolean
}

export interface OrderWatch extends Readable<OrderWatchState> {
  /** Starts to follow an order, or takes news about it. One without an id is ignored. */
  watch(order: unknown): void
  /** Starts to follow an order, unless it is followed already: then the watch knows more than the caller. */
  offer(order: unknown): void
  /** What this run knows of an order, also when it is over and the board has dropped it. */
  recall(id: string | undefined): SeenOrder | undefined
  /** Stops following an order that the guest has fetched; without an id, forgets them all. */
  dismiss(id?: string): void
  /** Settles when the order kept on this phone has been looked for. */
  restored(): Promise<void>
  /** Removes what the phone keeps of a deleted account. */
  forget(owner: Identity): Promise<void>
  /** Tells the watch who is signed in: once that is known, and at every change. */
  setUser(user: Someone): void
  /** Follows the signed-in user until the returned function is called. */
  start(): () => void
}

/** A meal that is ready is shown first, then one that the kitchen still makes, and last one that nobody has paid. */
function urgency({ order, onBoard }: Followed): number {
  if (isOver(order)) return 0
  if (isUnpaid(order)) return 1
  // An order that has left the board may have ended unnoticed, as while the phone slept.
  if (!onBoard) return 2
  return order.status === 'ready' ? 4 : 3
}

/** Of two equally urgent orders the shown one stays, but an unpaid one gives way to the next. */
const moreUrgent = (shown: Followed, next: Followed): Followed =>
  urgency(next) > urgency(shown) || (urgency(next) === 1 && urgency(shown) === 1) ? next : shown

/**
 * Follows the user's orders on the pickup board until they are fetched, and calls each when it is ready. The
 * one that is shown is followed again after a restart of the app.
 */
export function createOrderWatch(): OrderWatch {
  const store = createStore<OrderWatchState>(NONE)
  const state = store.getSnapshot
  const saveInTurn = createChain()
  const followed = new Map<string, Followed>()
  /** The user's orders of this run that are followed no more. */
  const past = new Map<string, SeenOrder>()
  let identity: Identity | null = null
  let restoring = Promise.resolve()
  let stopFeed: (() => void) | null = null
  /** Android may mount the app anew in the same run, before it unmounts the old one or after. */
  let starts = 0

  const keyOf = (owner: Identity) => `${ORDER_KEY}:${owner}`
  const isReady = (id: string) => followed.get(id)?.order.status === 'ready'
  const recall = (id = '') => followed.get(id) ?? past.get(id)

  function save(order: TrackedOrder | null) {
    if (!identity) return
    const key = keyOf(identity)
    void saveInTurn(() => (order ? writeRecord(key, order) : storage.remove(key))).catch(() => {})
  }

  /** Tells the app how the orders stand now, and stores the one that is shown. */
  function show() {
    const before = state()
    const all = [...followed.values()]
    const shown = followed.get(before.active?.id ?? '') ?? all[0]
    const { order: active, ahead } = shown ? all.reduce(moreUrgent, shown) : { order: null, ahead: null }
    store.set({ orders: all.map(({ order }) => order), active, ahead, etaMin: etaMinutes(ahead) })
    if (active !== before.active) save(active)
    const moved = active?.id !== before.active?.id || active?.status !== before.active?.status
    if (moved || ahead !== before.ahead) void syncOrderActivity(active, ahead, etaMinutes(ahead))
  }

  function letGo(order: TrackedOrder) {
    followed.delete(order.id)
    past.set(order.id, { order, ahead: null })
    if (!followed.size) leaveBoard()
  }

  function note(id: string, news: Followed) {
    const before = followed.get(id)?.order
    followed.set(id, news)
    if (!isOver(news.order) || (before && isOver(before))) return
    setTimeout(() => {
      const now = followed.get(id)?.order
      if (!now || !isOver(now)) return
      letGo(now)
      show()
    }, LET_GO_AFTER_MS)
  }

  /** Takes news about an order. A new order is also looked up on the board. */
  function take(order: TrackedOrder) {
    const { id } = order
    const known = followed.get(id)
    if (!known && isOver(order)) {
      past.set(id, { order, ahead: null })
      return
    }
    note(id, { ahead: null, onBoard: false, ...known, order })
    show()
    if (!known) askBoard()
  }

  function update(board: BoardSnapshot) {
    for (const [id, entry] of followed) {
      const mine = findOnBoard(entry.order, board)
      if (mine) {
        const order = mergeTrackedOrder(entry.order, mine)
        const changed = JSON.stringify(order) !== JSON.stringify(entry.order)
        const ahead = ordersAhead(order, mine, board)
        note(id, { order: changed ? order : entry.order, ahead, onBoard: true })
      } else if (mayStillCome(entry.order)) followed.set(id, { ...entry, onBoard: false })
      else letGo(entry.order)
    }
    show()
    for (const { order, onBoard } of followed.values()) {
      if (onBoard && order.status === 'ready') alertReady(order, () => isReady(order.id))
    }
  }

  /** The feed reports only changes, so a new order's place on the board has to be asked for. */
  function askBoard() {
    // A connection that has died in silence is replaced only after a while, so each new order gets a fresh one.
    stopFeed?.()
    stopFeed = subscribeBoard(update)
  }

  function leaveBoard() {
    stopFeed?.()
    stopFeed = null
  }

  function forgetAll() {
    leaveBoard()
    followed.clear()
    past.clear()
    show()
  }

  async function restore(owner: Identity) {
    const same = stillSame(() => identity)
    // Read before an order of this run can overwrite the record.
    const [stored] = await Promise.all([
      saveInTurn(() => readRecord(keyOf(owner), (value) => (isFields(value) ? value : null))),
      saveInTurn(() => storage.remove(ORDER_KEY)).catch(() => {}),
    ])
    if (!same()) return
    if (stored.state === 'value') {
      const order = normalizeTrackedOrder(stored.value)
      // What this run knows of it is newer.
      if (order.id && isRecent(order) && !recall(order.id)) take(order)
    } else if (!followed.size) return
    save(state().active)
  }

  const watch: OrderWatch = {
    getSnapshot: state,
    subscribe: store.subscribe,
    recall,

    watch(given) {
      const { id } = normalizeTrackedOrder(given)
      if (!id) return
      const isNew = !followed.has(id)
      take(mergeTrackedOrder(recall(id)?.order ?? { followed_at: Date.now() }, given))
      // Only for a new order: someone who has just refused would be asked again at the payment.
      if (isNew && followed.has(id)) void ensureNotifyReady()
    },

    offer(given) {
      if (!followed.has(normalizeTrackedOrder(given).id)) watch.watch(given)
    },

    dismiss(id) {
      if (id === undefined) return forgetAll()
      const order = followed.get(id)?.order
      if (!order) return
      letGo(isOver(order) ? order : { ...order, status: 'done' })
      show()
    },

    restored: () => restoring,

    forget(owner) {
      // If it were still followed, the next news from the board would store the order again.
      if (owner === identity) forgetAll()
      return saveInTurn(() => storage.remove(...accountKeys(ORDER_KEY, owner)))
    },

    setUser(user) {
      const next = identityOf(user)
      if (next === identity) return
      // An order made before it was known who is signed in is that user's.
      if (identity) {
        // The last user's record stays on the phone.
        identity = null
        forgetAll()
      }
      identity = next
      restoring = restore(next)
    },

    start() {
      starts++
      // An open app says itself what there is to say.
      notifications.silenceInForeground()
      const followUser = () => {
        const { ready, user } = auth.getSnapshot()
        if (ready) watch.setUser(user)
      }
      followUser()
      const stop = auth.subscribe(followUser)
      if (followed.size) askBoard()
      return () => {
        stop()
        if (!--starts) leaveBoard()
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
