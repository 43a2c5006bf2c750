import { type ReactNode, useEffect } from 'react'
import { clearCartSrv, fetchCart, pushCartQty } from '@/api/cart'
import { fetchMenu, onMenu } from '@/api/menu'
import { ApiError } from '@/api/request'
import { getToken } from '@/api/server'
import { markOrigin, track } from '@/api/track'
import type { DineMode } from '@/constants/dineMode'
import { createChain } from '@/lib/chain'
import { pause } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import { createStore, type Readable, useStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { auth } from '@/services/account/auth'
import { GUEST, type Identity, identityOf, type Someone } from '@/services/account/identity'
import { readRecord, writeRecord } from '@/services/storage/record'
import {
  type CartLine,
  canonItems,
  cartLinesOf,
  type DeliveryInfo,
  deliveryInfoOf,
  MOST_OF_A_DISH,
  mergeCarts,
  type QtyChange,
  qtyOf,
  withQty,
} from './cartItems'
import { setFixedMemberPrices } from './pricing'

export { canonItems, canonPayload } from './cartItems'
export type { CartLine, DeliveryInfo }

const TRY_AGAIN_MS = 1500
const DELIVERY_KEY = 'lanhe_last_delivery_info_v1'

export const deliveryInfoKeyFor = (user: Someone): string => deliveryKey(identityOf(user))
const deliveryKey = (identity: Identity) => `${DELIVERY_KEY}:${identity}`

export interface CartState {
  lines: CartLine[]
  /** All quantities together. */
  count: number
  dineMode: DineMode
  /** The warehouse has something to ship. */
  shipOk: boolean
  deliveryInfo: DeliveryInfo | null
}

export interface Cart extends Readable<CartState> {
  add(item: Pick<CartLine, 'id' | 'name' | 'price'> & { emoji?: string }, n?: number, origin?: string): void
  /** 0 or less takes the dish out. */
  setQty(id: string, qty: number): void
  clear(): void
  /** Reads the server's cart; never rejects. */
  hydrate(): Promise<void>
  /** Takes over a cart that the server holds already; sends nothing. */
  replace(lines: unknown): void
  setDineMode(mode: DineMode): void
  setDeliveryInfo(info: unknown): void
  /** Grows with every change made on the phone; a read from the server leaves it. */
  touchedAt(): number
  /** Whose cart it is, once that is known, and at every change. */
  follow(user: Someone): void
  /** Follows the signed-in user until the returned function is called. */
  start(): () => void
}

/**
 * The basket: taps show at once and reach the server one after another, in the order in which they
 * were made. The server's cart is the lasting copy; a read of it never undoes a tap.
 */
export function createCart(): Cart {
  const store = createStore<CartState>({
    lines: [],
    count: 0,
    dineMode: 'dine_in',
    shipOk: false,
    deliveryInfo: null,
  })
  let identity: Identity | null = null
  let stamp = 0
  /** A guest's basket on its way into the member's cart. */
  let guestLines: CartLine[] = []

  const writeInTurn = createChain()
  const saveInTurn = createChain()
  /** Writes that have not been sent, oldest first. */
  const waiting: (QtyChange | 'clear')[] = []
  let unfinished = 0
  let nextRead: Promise<void> | null = null
  /** Dishes whose refusal is on the screen. */
  const told = new Set<string>()

  const same = () => stillSame(getToken, () => identity)
  const state = store.getSnapshot
  const change = (part: Partial<CartState>) => store.update((now) => ({ ...now, ...part }))
  const show = (lines: CartLine[]) => change({ lines, count: lines.reduce((sum, line) => sum + line.qty, 0) })
  const touch = () => {
    stamp = Math.max(Date.now(), stamp + 1)
  }

  function write(entry: QtyChange | 'clear') {
    const mine = same()
    waiting.push(entry)
    unfinished++
    void writeInTurn(async () => {
      waiting.shift()
      if (mine()) await push(entry, mine)
    })
      .catch(() => {})
      .finally(() => unfinished--)
  }

  async function push(entry: QtyChange | 'clear', mine: () => boolean) {
    for (const last of [false, true]) {
      try {
        // A clearing that got lost would bring back the basket that was just ordered, so it is repeated too.
        await (entry === 'clear' ? clearCartSrv() : pushCartQty(entry.id, entry.qty))
        return
      } catch (error) {
        if (!mine()) return
        if (entry !== 'clear' && error instanceof ApiError && error.status === 409) return refuse(entry, error.message)
        if (last) return
        await pause(TRY_AGAIN_MS)
        if (!mine()) return
      }
    }
  }

  function refuse(entry: QtyChange, message: string) {
    // A later tap on the same dish still has its own answer to come: the line waits for that one.
    const next = waiting.find((later) => later === 'clear' || later.id === entry.id)
    if (!next) show(withQty(state().lines, entry.id, entry.back))
    else if (next !== 'clear') next.back = entry.back

    // Quick taps on a refused dish are refused one by one; one dialog says it.
    if (told.has(entry.id)) return
    told.add(entry.id)
    void dialogs
      .show({ title: '没加进去', message: message || '这道菜和你说过的过敏/忌口有冲突' })
      .finally(() => told.delete(entry.id))
  }

  /** False when the read could not count, because the phone knew better meanwhile. */
  async function readOnce(): Promise<boolean> {
    // Beside a write the server may still answer with what was before it.
    const quiet = !unfinished
    if (!quiet && !guestLines.length) return false
    const mine = same()
    const before = stamp
    let server: CartLine[]
    try {
      server = cartLinesOf((await fetchCart()).items)
    } catch {
      return true
    }
    if (!mine()) return true
    const guest = identity === GUEST ? [] : guestLines
    guestLines = []
    if (guest.length) {
      const { lines, changes } = mergeCarts(server, guest, state().lines)
      for (const entry of changes) write(entry)
      touch()
      show(lines)
      // The lines that came from the phone have no price yet.
      return false
    }
    if (!quiet || stamp !== before) return false
    show(server)
    return true
  }

  /** One read once every write has ended, however many ask for it. */
  function readWhenWritten(): Promise<void> {
    nextRead ??= (async () => {
      while (unfinished) await writeInTurn(() => {})
      nextRead = null
      await cart.hydrate()
    })()
    return nextRead
  }

  async function loadDeliveryInfo(carried: DeliveryInfo | null) {
    const now = identity
    if (!now) return
    const before = stillSame(
      () => identity,
      () => state().deliveryInfo,
    )
    await saveInTurn(() => storage.remove(DELIVERY_KEY)).catch(() => {})
    const stored = await saveInTurn(() => readRecord(deliveryKey(now), deliveryInfoOf))
    if (!before()) return
    if (stored.state === 'value') change({ deliveryInfo: stored.value })
    if (stored.state === 'absent' && carried) cart.setDeliveryInfo(carried)
  }

  /** Tells whether anything can be shipped. The menus also bring the member prices, for every screen. */
  async function askMenus() {
    void fetchMenu().catch(() => {})
    const { items } = await fetchMenu('shipping')
    change({ shipOk: Boolean(items?.length) })
  }

  const cart: Cart = {
    getSnapshot: state,
    subscribe: store.subscribe,

    add(item, n = 1, origin = 'menu') {
      touch()
      track('cart_add', { item: item.id, detail: origin })
      markOrigin('menu')
      const { lines } = state()
      const back = qtyOf(lines, item.id)
      const qty = Math.min(MOST_OF_A_DISH, back + n)
      write({ id: item.id, qty, back })
      const known = lines.some((line) => line.id === item.id)
      // With the menu's price, the sums are there before the server has answered.
      const price = typeof item.price === 'number' ? { price: item.price } : null
      const line = { id: item.id, name: item.name, emoji: item.emoji ?? '', qty, ...price }
      show(known ? withQty(lines, item.id, qty) : [...lines, line])
    },

    setQty(id, given) {
      touch()
      const { lines } = state()
      const back = qtyOf(lines, id)
      if (given !== back) track(given > back ? 'cart_add' : 'cart_remove', { item: id, detail: 'cart' })
      const qty = Math.min(MOST_OF_A_DISH, Math.max(0, given))
      write({ id, qty, back })
      show(withQty(lines, id, qty))
    },

    clear() {
      touch()
      // What was cleared must not come back with a sign-in.
      guestLines = []
      write('clear')
      show([])
    },

    async hydrate() {
      if (!(await readOnce())) await readWhenWritten()
    },

    replace(given) {
      if (!Array.isArray(given)) return
      const next = cartLinesOf(given)
      const { lines } = state()
      for (const { id, qty } of next) {
        if (qty <= qtyOf(lines, id)) continue
        track('cart_add', { item: id, detail: 'chat' })
        markOrigin('chat')
      }
      for (const { id, qty } of lines) {
        const gone = qty > 0 && !next.some((line) => line.id === id)
        if (gone) track('cart_remove', { item: id, detail: 'chat' })
      }
      if (canonItems(lines) === canonItems(next)) return
      touch()
      show(next)
      // Taps still under way reach the server after this cart was made there.
      if (unfinished) void readWhenWritten()
    },

    setDineMode(dineMode) {
      if (dineMode !== 'shipping' || state().shipOk) change({ dineMode })
    },

    setDeliveryInfo(given) {
      const deliveryInfo = deliveryInfoOf(given)
      change({ deliveryInfo })
      const key = deliveryKey(identity ?? GUEST)
      void saveInTurn(() => (deliveryInfo ? writeRecord(key, deliveryInfo) : storage.remove(key))).catch(() => {})
    },

    touchedAt: () => stamp,

    follow(user) {
      const next = identityOf(user)
      if (next === identity) return
      const { lines, deliveryInfo, dineMode } = state()
      const joined = identity === GUEST
      identity = next
      guestLines = joined ? lines : []
      change({ lines: [], count: 0, deliveryInfo: null, dineMode: joined ? dineMode : 'dine_in' })
      void loadDeliveryInfo(joined ? deliveryInfo : null)
      void cart.hydrate()
    },

    start() {
      const followUser = () => {
        const { ready, user } = auth.getSnapshot()
        if (ready) cart.follow(user)
      }
      followUser()
      const stops = [auth.subscribe(followUser), onMenu(setFixedMemberPrices)]
      askMenus().catch(() => {})
      return () => {
        for (const stop of stops) stop()
      }
    },
  }
  return cart
}

export const cart = createCart()

export function useCart(): CartState
export function useCart<P>(pick: (state: CartState) => P): P
export function useCart(pick: (state: CartState) => unknown = (state) => state) {
  return useStore(cart, pick)
}

/** Keeps the cart in step with the server while it is mounted. */
export function CartProvider({ children }: { children: ReactNode }) {
  useEffect(() => cart.start(), [])
  return children
}
