import { type ReactNode, useEffect } from 'react'
import { fetchCart } from '@/api/cart'
import { fetchMenu, onMenu } from '@/api/menu'
import { getToken } from '@/api/server'
import { markOrigin, track } from '@/api/track'
import type { DineMode } from '@/constants/dineMode'
import { createChain } from '@/lib/chain'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore, type Readable, useStore } from '@/lib/store'
import { succeeds } from '@/lib/succeeds'
import { storage } from '@/platform/storage'
import { auth, fetchMeBound } from '@/services/account/auth'
import { accountKeys, GUEST, type Identity, identityOf, type Someone } from '@/services/account/identity'
import { readRecord, valueOr, writeRecord } from '@/services/storage/record'
import {
  type CartLine,
  canonItems,
  cartLinesOf,
  type DeliveryInfo,
  deliveryInfoOf,
  MOST_OF_A_DISH,
  mergeCarts,
  qtyOf,
  withQty,
} from './cartItems'
import { createCartWrites } from './cartWrites'
import { setFixedMemberPrices } from './pricing'

export type { CartLine, DeliveryInfo }

const DELIVERY_KEY = 'lanhe_last_delivery_info_v1'

export const deliveryInfoKeyFor = (user: Someone): string => deliveryKey(identityOf(user))
const deliveryKey = (identity: Identity) => `${DELIVERY_KEY}:${identity}`

const NOTE_KEY = 'lanhe_cart_note_v1'
const noteKey = (identity: Identity) => `${NOTE_KEY}:${identity}`
const joinNotes = (...notes: (string | null)[]) => [...new Set(notes.filter(Boolean))].join('，')

export interface CartState {
  lines: CartLine[]
  /** All quantities together. */
  count: number
  dineMode: DineMode
  /** The warehouse has something to ship. */
  shipOk: boolean
  deliveryInfo: DeliveryInfo | null
  /** Where the guest told the companion to bring the meal. Until they confirm it, there is no `deliveryInfo`. */
  saidDelivery: DeliveryInfo | null
  /** Ids of the companion's address cards that were heard, the newest last. */
  cards: string[]
  /** What the guest writes to the kitchen. It ends with the basket: when that is ordered or emptied. */
  note: string
}

export interface Cart extends Readable<CartState> {
  add(item: Pick<CartLine, 'id' | 'name' | 'price'> & { emoji?: string }, n?: number, origin?: string): void
  /** 0 or less takes the dish out. */
  setQty(id: string, qty: number): void
  clear(): void
  /** Reads the server's cart; never rejects. False when it could not be read. */
  hydrate(): Promise<boolean>
  /** Before the server is asked to change the cart: waits for the taps on their way, and sends what no network took. */
  sendTaps(): Promise<void>
  /** Takes over a cart that the server holds already; sends nothing. */
  replace(lines: unknown): void
  setDineMode(mode: DineMode): void
  setDeliveryInfo(info: unknown): void
  /** Sets the known address aside for one that the companion heard, until the guest confirms it. */
  openDelivery(said: DeliveryInfo): void
  /** The companion's address card comes again with each bill, but what the guest has chosen since stays. */
  isNewCard(id: string): boolean
  /** What was told for an order ends with it. */
  forgetSaidDelivery(): void
  setNote(note: string): void
  /** Grows with every change made on the phone; a read from the server leaves it as it is. */
  touchedAt(): number
  /** Removes what the phone keeps of a deleted account. */
  forget(owner: Identity): Promise<void>
  /** Tells the cart who is signed in: once that is known, and at every change. */
  follow(user: Someone): void
  /** Follows the signed-in user until the returned function is called. */
  start(): () => void
}

/** More than come with one order. */
const MOST_CARDS = 20

/** The stored details, whether the guest has yet to confirm them, and the companion's cards that were heard. */
function keptDeliveryOf(value: unknown) {
  const info = deliveryInfoOf(value)
  const { isOpen, cards } = fieldsOf(value)
  return info && { info, isOpen: isOpen === true, cards: listOf(cards).map(textOf) }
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
    saidDelivery: null,
    cards: [],
    note: '',
  })
  let identity: Identity | null = null
  /** The sign-in that the basket belongs to. */
  let token: string | null = null
  let stamp = 0
  /** A guest's basket on its way into the member's cart. */
  let guestLines: CartLine[] = []
  /** Dishes that the user has reduced since the sign-in: joining the two baskets must not bring them back. */
  const lowered = new Set<string>()

  const saveInTurn = createChain()
  let noteLoaded: Promise<void> = Promise.resolve()
  /** The note of a member's basket that the server no longer shows: it waits for the next sign-in, see `endNote`. */
  let heldNote = ''
  /** The app started without a network. */
  let menusMissing = false
  let nextRead: Promise<boolean> | null = null
  /** Reads are numbered: one that a later one has overtaken is old news. */
  let readsBegun = 0
  let readShown = 0

  const same = () => stillSame(getToken, () => identity)
  const state = store.getSnapshot
  const change = (part: Partial<CartState>) => store.update((now) => ({ ...now, ...part }))
  /** `isServers`: the lines are the server's own, and not what was done on this phone. */
  const show = (lines: CartLine[], isServers = false) => {
    const count = lines.reduce((sum, line) => sum + line.qty, 0)
    const { note } = state()
    change({ lines, count, note: count ? note : '' })
    if (count) return
    if (!isServers || identity === GUEST) return keepNote('')
    heldNote = joinNotes(heldNote, note)
    if (heldNote) void endNote()
  }
  const touch = () => {
    stamp = Math.max(Date.now(), stamp + 1)
  }

  const writes = createCartWrites({ same, takeBack: ({ id, back }) => show(withQty(state().lines, id, back)) })

  /** "again": another read is needed, because the cart was changed on the phone meanwhile. */
  async function readOnce(): Promise<'read' | 'failed' | 'again'> {
    // While a write is under way, the server may still answer with the cart from before it.
    const quiet = !writes.underWay()
    if (!quiet && !guestLines.length) return 'again'
    const mine = same()
    const before = stamp
    const read = ++readsBegun
    let server: CartLine[]
    try {
      server = cartLinesOf((await fetchCart()).items)
      // Nobody may order the basket of the last run without what they can't eat.
      await noteLoaded
    } catch {
      return 'failed'
    }
    if (!mine()) return 'read'
    if (writes.sendLost(server, state().lines)) return 'again'
    const guest = identity === GUEST ? [] : guestLines
    guestLines = []
    if (guest.length) {
      const wanted = ({ id }: CartLine) => !lowered.has(id)
      const { lines, changes } = mergeCarts(server.filter(wanted), guest.filter(wanted), state().lines)
      for (const entry of changes) writes.write(entry)
      touch()
      show(lines)
      // The lines that came from the phone have no price yet.
      return 'again'
    }
    if (!quiet || stamp !== before) return 'again'
    if (read > readShown) show(server, true)
    readShown = Math.max(readShown, read)
    return 'read'
  }

  /** One read once every write has ended, however many ask for it. */
  function readWhenWritten(): Promise<boolean> {
    nextRead ??= writes.allWritten().then(() => {
      nextRead = null
      return cart.hydrate()
    })
    return nextRead
  }

  /**
   * The system may end the app at any moment, so the phone gets each keystroke at once, without waiting for the one
   * before: it stores in the order in which it is asked.
   */
  function keepNote(note: string) {
    change({ note })
    const key = noteKey(identity ?? GUEST)
    const kept = joinNotes(heldNote, note)
    void (kept ? storage.set(key, kept) : storage.remove(key)).catch(() => {})
  }

  /**
   * The server shows a member an empty basket. It may be a guest's, because the sign-in has run out: then the member's
   * comes back, and needs its note. Where the sign-in still stands, it was ordered or emptied, and its note ends with it.
   */
  async function endNote() {
    const mine = same()
    const stands = await succeeds(fetchMeBound())
    if (!stands || !mine()) return
    heldNote = ''
    keepNote(state().note)
  }

  /** What a guest wrote joins the note of the member that they sign in as, like the two baskets. */
  async function loadNote(owner: Identity, joined: boolean) {
    const same = stillSame(() => identity)
    const own = await storage.get(noteKey(owner)).catch(() => null)
    if (!same()) return
    const note = joinNotes(own, state().note)
    if (note) keepNote(note)
    if (joined) await storage.remove(noteKey(GUEST)).catch(() => {})
  }

  function keepDelivery(info: DeliveryInfo | null, isOpen = false) {
    change({ deliveryInfo: isOpen ? null : info, saidDelivery: isOpen ? info : null })
    const key = deliveryKey(identity ?? GUEST)
    const kept = { ...info, isOpen, cards: state().cards }
    void saveInTurn(() => (info ? writeRecord(key, kept) : storage.remove(key))).catch(() => {})
  }

  /** `carried`: what the guest who has just signed in told or confirmed for this basket. */
  async function loadDelivery(carried: DeliveryInfo | null, isOpen: boolean) {
    const now = identity
    if (!now) return
    const before = stillSame(
      () => identity,
      () => state().deliveryInfo,
      () => state().saidDelivery,
    )
    await saveInTurn(() => storage.remove(DELIVERY_KEY)).catch(() => {})
    const own = valueOr(await saveInTurn(() => readRecord(deliveryKey(now), keptDeliveryOf)), null)
    if (own) change({ cards: [...new Set([...own.cards, ...state().cards])] })
    if (!before()) return
    // Where the member's own address is another, the form asks.
    if (carried) keepDelivery(carried, isOpen || (!!own && own.info.address !== carried.address))
    else if (own) change(own.isOpen ? { saidDelivery: own.info } : { deliveryInfo: own.info })
    // If the guest's copy stayed, this member's address and phone number would pass to whoever signs in next.
    if (carried) await saveInTurn(() => storage.remove(deliveryKey(GUEST))).catch(() => {})
  }

  /** Tells whether anything can be shipped. The menus also bring the member prices, for every screen. */
  async function askMenus() {
    menusMissing = false
    try {
      const [, { items }] = await Promise.all([fetchMenu(), fetchMenu('shipping')])
      change({ shipOk: Boolean(items?.length) })
    } catch {
      menusMissing = true
    }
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
      writes.write({ id: item.id, qty, back })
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
      if (qty < back) lowered.add(id)
      writes.write({ id, qty, back })
      show(withQty(lines, id, qty))
    },

    clear() {
      touch()
      // What was cleared must not come back with a sign-in.
      guestLines = []
      writes.write('clear')
      show([])
      cart.forgetSaidDelivery()
    },

    async hydrate() {
      if (menusMissing) void askMenus()
      const read = await readOnce()
      return read === 'again' ? readWhenWritten() : read === 'read'
    },

    async sendTaps() {
      if (menusMissing) void askMenus()
      await writes.allWritten()
      if (writes.hasLost()) await cart.hydrate()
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
      writes.forgetLost()
      if (canonItems(lines) === canonItems(next)) return
      touch()
      show(next, true)
      // Taps still under way reach the server after this cart was made there.
      if (writes.underWay()) void readWhenWritten()
    },

    setDineMode(dineMode) {
      if (dineMode !== 'shipping' || state().shipOk) change({ dineMode })
    },

    setDeliveryInfo: (given) => keepDelivery(deliveryInfoOf(given)),

    openDelivery: (said) => keepDelivery(said, true),

    forgetSaidDelivery() {
      if (state().saidDelivery) keepDelivery(null)
    },

    isNewCard(id) {
      const { cards } = state()
      if (cards.includes(id)) return false
      change({ cards: [...cards, id].slice(-MOST_CARDS) })
      return true
    },

    setNote: keepNote,

    touchedAt: () => stamp,

    forget: (owner) =>
      saveInTurn(() => storage.remove(...[DELIVERY_KEY, NOTE_KEY].flatMap((key) => accountKeys(key, owner)))),

    follow(user) {
      const next = identityOf(user)
      const { lines, deliveryInfo, saidDelivery, dineMode, note } = state()
      const isNewSignIn = getToken() !== token
      token = getToken()
      if (next === identity) {
        // The last sign-in had ended unnoticed: to the server, what was chosen since is a guest's.
        if (!isNewSignIn) return
        guestLines = lines
        const note = joinNotes(heldNote, state().note)
        heldNote = ''
        if (note) keepNote(note)
        void cart.hydrate()
        return
      }
      const joined = identity === GUEST
      identity = next
      guestLines = joined ? lines : []
      lowered.clear()
      heldNote = ''
      const kept = joined
        ? { saidDelivery, dineMode, note }
        : { saidDelivery: null, dineMode: 'dine_in' as const, note: '' }
      change({ lines: [], count: 0, deliveryInfo: null, ...kept })
      noteLoaded = loadNote(next, joined)
      void loadDelivery(joined ? (deliveryInfo ?? saidDelivery) : null, !deliveryInfo)
      void cart.hydrate()
    },

    start() {
      const followUser = () => {
        const { ready, user } = auth.getSnapshot()
        if (ready) cart.follow(user)
      }
      followUser()
      const stops = [auth.subscribe(followUser), onMenu(setFixedMemberPrices)]
      void askMenus()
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
