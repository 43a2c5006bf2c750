import type { CreateOrder, OrderRecord } from '@/api/orders'
import type { DineMode } from '@/constants/dineMode'
import { errorText } from '@/lib/errorText'
import { yuanOfCents } from '@/lib/money'
import { pause, within } from '@/lib/pause'
import { textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore, type Readable } from '@/lib/store'
import type { DialogButton } from '@/platform/contract'
import type { User } from '@/services/account/auth'
import { canonItems } from '@/services/ordering/cartItems'
import { isTransient, type NewPrice, newPriceIn } from './failures'
import {
  BASKET_CHANGED,
  BASKET_KEPT,
  BLOCKED,
  LANDED_AT_PRESS,
  LANDED_AT_VISIT,
  NO_ANSWER,
  NOT_NOTED,
  NOT_NOW,
  STILL_LOOKING,
} from './lines'
import { type CheckoutSnapshot, idempotencyKey, newNonce, orderPayload, payloadHash } from './payload'
import { type PendingOrderRecord, type PendingOrders, SEND_LASTS_MS } from './pendingOrders'
import { refusalOf } from './refusal'

export interface OrderFlowState {
  /** An order is being made. */
  busy: boolean
  /** Nothing is left open of an earlier order. */
  ready: boolean
  /** Why nothing can be ordered until an earlier order is cleared up. */
  blockReason: string | null
}

interface Dialog {
  title: string
  message: string
}

/** All that the flow reads and does. */
export interface CheckoutEffects {
  records: PendingOrders
  user(): Pick<User, 'id'> | null
  /** The sign-in token, or "". */
  token(): string
  checkout(): CheckoutSnapshot
  savedOpts(dishId: string): Record<string, string> | null
  cart: {
    lines(): { id: string; qty: number }[]
    touchedAt(): number
    clear(): void
    /** Resolves when the basket has been read from the server, or can't be. */
    loaded(): Promise<void>
  }
  createOrder(order: CreateOrder): Promise<OrderRecord>
  fetchOrderByKey(key: string): Promise<{ found?: boolean; order?: OrderRecord | null }>
  /** Resolves to the index of the button pressed, -1 for none. */
  ask(dialog: Dialog & { buttons?: DialogButton[] }): Promise<number>
  openDelivery(mode: DineMode): void
  openRegister(): void
  openPickup(order: OrderRecord): void
  /** The pickup screen takes the cart's place. */
  landOnPickup(order: OrderRecord, autoPay: boolean): void
  /** Prices have moved: the cart's sums are worked out afresh. */
  reloadOpening(): void
}

export interface CartOrderFlow extends Readable<OrderFlowState> {
  /** Makes an order of the basket; ends in a dialog, on another screen, or with the order placed. */
  submit(): Promise<void>
  /** Finds out how an earlier order ended, if one is still open. */
  readPending(): Promise<void>
  /** The screen shows, or shows to another user. */
  focus(): void
  blur(): void
}

const RESENDS = 2
const RESEND_AFTER_MS = 3000

const SEE_IT = [{ text: '看那一单' }, { text: '好' }]

const ownerOf = (user: Pick<User, 'id'> | null) => textOf(user?.id) || 'guest'

/**
 * Makes exactly one order of a basket, whatever happens to the reply, the app or the screen. Every order has
 * a key, which is on the phone before the order leaves and stays there until the order has been shown. It is
 * sent again under the same key only, and nothing new is ordered before the server has said how it ended.
 */
export function createCartOrderFlow(effects: CheckoutEffects): CartOrderFlow {
  const { records, cart } = effects
  const store = createStore<OrderFlowState>({ busy: false, ready: false, blockReason: null })
  const state = store.getSnapshot

  let owner = ownerOf(effects.user())
  /** The end of the next key. It outlives a failed press, so that the same basket keeps its key. */
  let nonce = ''
  let writeFailures = 0
  /** The guest was sent to look at their orders, as only they can tell. */
  let sentToLook = false

  let focused = false
  /** Counts the visits to the screen: what began in one shows nothing in the next. */
  let visit = 0
  let reading = 0

  /** Later tells whether the same person still looks at the same screen. */
  const stillHere = () =>
    stillSame(
      effects.token,
      () => ownerOf(effects.user()),
      () => visit,
    )

  const tell = (dialog: Dialog) => void effects.ask(dialog)
  const tellBlocked = (message: string) => tell({ title: NOT_NOW, message })

  function show(change: Partial<OrderFlowState>) {
    const before = state()
    const after = { ...before, ...change }
    store.set(after)
    // What has just come to stand in the way is looked at once more: it may have been a moment's failure.
    const moved = before.ready !== after.ready || !before.blockReason !== !after.blockReason
    if (focused && moved && !after.ready) void flow.readPending()
  }

  /** Another user has another record, and no part in what the last one began. */
  function followUser() {
    const now = ownerOf(effects.user())
    if (now === owner) return
    owner = now
    nonce = ''
    writeFailures = 0
    store.set({ ...state(), ready: false, blockReason: null })
  }

  async function write(from: string, record: PendingOrderRecord): Promise<boolean> {
    const written = await records.write(from, record)
    writeFailures = written ? 0 : writeFailures + 1
    return written
  }

  const transition = (from: string, record: PendingOrderRecord, next: PendingOrderRecord['state']) =>
    write(from, { ...record, state: next, at: Date.now() })

  /** The order under a key, null when the server has none, undefined when it can't be told. */
  async function lookupByKey(key: string): Promise<OrderRecord | null | undefined> {
    await records.sent(key)
    try {
      const { found, order } = await within(SEND_LASTS_MS, effects.fetchOrderByKey(key))
      if (found === true && order?.id) return order
      return found === false ? null : undefined
    } catch {
      return undefined
    }
  }

  /** False also when nobody can tell: an earlier run of the app counted its own changes. */
  const isUntouchedSince = ({ stamp }: PendingOrderRecord) => cart.touchedAt() === stamp
  const holdsDishesOf = ({ payload }: PendingOrderRecord, lines = cart.lines()) =>
    canonItems(payload.items) === canonItems(lines)

  /** The order is there and is shown. The basket is emptied only when it still holds just that order. */
  function landOrder(order: OrderRecord, record: PendingOrderRecord) {
    if (holdsDishesOf(record) && isUntouchedSince(record)) cart.clear()
    else tell(BASKET_KEPT)
    const method = order.payment_method
    effects.landOnPickup(order, method === 'alipay' || method === 'wechat')
  }

  async function offerEarlier(order: OrderRecord, dialog: Dialog) {
    const here = stillHere()
    const pressed = await effects.ask({ ...dialog, buttons: SEE_IT })
    if (pressed === 0 && here()) effects.openPickup(order)
  }

  /** Whoever made the order has left, whether it is there or not: it stays open, so that the next visit finds it. */
  async function leaveForNextVisit(from: string, record: PendingOrderRecord) {
    if (records.isFinished(record.key) || !records.owns(from, record.key)) return
    await transition(from, record, 'unknown')
    if (from === owner) show({ ready: false })
  }

  /** The order was shown: whatever is ordered next is another one. */
  async function close(from: string, key: string) {
    nonce = ''
    await records.finish(from, key)
  }

  /** Clears up an earlier order before one of these lines is made. True when that may go on. */
  async function settleEarlier(
    earlier: PendingOrderRecord,
    lines: CheckoutSnapshot['lines'],
    from: string,
    here: () => boolean,
  ): Promise<boolean> {
    const order = records.isFinished(earlier.key) ? null : await lookupByKey(earlier.key)
    if (!here()) return false
    if (order === undefined) {
      show({ ready: false, blockReason: BLOCKED.lookupFailed })
      tellBlocked(BLOCKED.lookupFailed)
      return false
    }
    if (!order) {
      // The key stays in use: should that order arrive after all, it and the next are one.
      nonce = earlier.nonce
      await records.clear(from, earlier.key)
      return here()
    }
    const untouched = isUntouchedSince(earlier)
    // Whoever has changed the basket wants another order; not who has changed it back.
    const another = !untouched && earlier.stamp !== null && !holdsDishesOf(earlier, lines)
    if (untouched) landOrder(order, earlier)
    else if (!another) void offerEarlier(order, LANDED_AT_PRESS)
    await close(from, earlier.key)
    return another && here()
  }

  async function place(checkout: CheckoutSnapshot) {
    const from = owner
    const token = effects.token()
    const stamp = cart.touchedAt()
    const here = stillHere()
    // Another cart screen may have sent it, and may still wait for its reply.
    const earlier = records.inDoubt(from)
    if (earlier && !(await settleEarlier(earlier, checkout.lines, from, here))) return

    const now = Date.now()
    const payload = orderPayload(checkout, effects.savedOpts)
    if (!nonce || records.isFinished(idempotencyKey(from, payload, nonce))) nonce = newNonce(now)
    const key = idempotencyKey(from, payload, nonce)
    const record: PendingOrderRecord = {
      key,
      payloadHash: payloadHash(payload),
      nonce,
      payload,
      ts: now,
      stamp,
      state: 'pending',
      at: now,
    }
    if (!(await write(from, record))) {
      const { title, message } = NOT_NOTED
      if (here())
        tell({ title: writeFailures > 2 ? NOT_NOW : title, message: writeFailures < 2 ? message : BLOCKED.cantWrite })
      return
    }
    if (!here()) return

    const agreed = await sendAtPrice(from, record, token, here)
    if (!agreed) return
    const order = agreed.order ?? (await sendAgain(from, agreed.record, token, here))
    if (!here()) return leaveForNextVisit(from, agreed.record)
    if (!order) return
    landOrder(order, agreed.record)
    effects.reloadOpening()
    await close(from, key)
  }

  /** null when nobody knows whether the order arrived; rejects when it was refused. */
  async function send({ key, payload }: PendingOrderRecord, token: string): Promise<OrderRecord | null> {
    const sent = within(SEND_LASTS_MS, effects.createOrder({ ...payload, idempotencyKey: key, token }))
    records.sending(key, sent)
    try {
      const order = await sent
      // An answer without an order says as little as none.
      return order.id ? order : null
    } catch (error) {
      if (newPriceIn(error) || !isTransient(error)) throw error
      return null
    }
  }

  /** Sends an order, and once more when its price has moved and the guest agrees. null when that was the end of it. */
  async function sendAtPrice(from: string, record: PendingOrderRecord, token: string, here: () => boolean) {
    try {
      return { record, order: await send(record, token) }
    } catch (error) {
      const price = newPriceIn(error)
      if (!price) return refuse(error, here)
      if (!here() || !(await agreesTo(price)) || !here()) {
        // Refused for its price, the order was never made.
        await records.clear(from, record.key)
        return null
      }
      const repriced = { ...record, payload: { ...record.payload, expectedTotalCents: price.cents } }
      return send(repriced, token).then(
        (order) => ({ record: repriced, order }),
        (again) => refuse(again, here),
      )
    }
  }

  function refuse(error: unknown, here: () => boolean): null {
    if (here()) tell({ title: '下单没成', message: errorText(error) })
    return null
  }

  async function agreesTo({ cents, reason }: NewPrice): Promise<boolean> {
    effects.reloadOpening()
    const why = reason && `（${reason}）`
    const pressed = await effects.ask({
      title: '金额有变化',
      message: `应付变成 ¥${yuanOfCents(cents)}${why}，确认下单吗？`,
      buttons: [{ text: '先不下', style: 'cancel' }, { text: '确认' }],
    })
    return pressed === 1
  }

  /** After a lost reply: the same order under the same key, unless the basket has changed meanwhile. */
  async function sendAgain(from: string, record: PendingOrderRecord, token: string, here: () => boolean) {
    await transition(from, record, 'unknown')
    if (!here()) return null
    if (!holdsDishesOf(record)) {
      tell(BASKET_CHANGED)
      return null
    }
    for (let round = 0; round < RESENDS; round++) {
      await pause(RESEND_AFTER_MS)
      if (!here()) return null
      const order = await send(record, token).catch(() => null)
      if (order) return order
    }
    if (here()) tell(NO_ANSWER)
    return null
  }

  const flow: CartOrderFlow = {
    getSnapshot: state,
    subscribe: store.subscribe,

    async submit() {
      followUser()
      const { busy, ready, blockReason } = state()
      const checkout = effects.checkout()
      if (busy || !checkout.lines.length) return
      if (blockReason) {
        sentToLook = blockReason === BLOCKED.brokenRecord
        void flow.readPending()
        return tellBlocked(blockReason)
      }
      if (!ready) return tell(STILL_LOOKING)
      const refusal = refusalOf(checkout, effects.user())
      if (refusal?.because === 'address') return effects.openDelivery(checkout.dineMode)
      if (refusal?.because === 'told') return tell(refusal.dialog)
      if (refusal) {
        const buttons: DialogButton[] = [{ text: '去验证' }, { text: '先不', style: 'cancel' }]
        if ((await effects.ask({ ...refusal.dialog, buttons })) === 0) effects.openRegister()
        return
      }
      show({ busy: true })
      try {
        await place(checkout)
      } finally {
        show({ busy: false })
      }
    },

    async readPending() {
      followUser()
      const from = owner
      const turn = ++reading
      const sameVisit = stillHere()
      const here = () => sameVisit() && turn === reading
      const free = () => show({ ready: true, blockReason: null })
      const block = (blockReason: string) => show({ ready: false, blockReason })

      const read = await records.read(from)
      if (!here()) return
      if (read.found === 'nothing') return free()
      if (read.found === 'broken') return block(BLOCKED.brokenRecord)
      if (read.found === 'unreadable') return block(BLOCKED.unreadable)

      const { record } = read
      nonce = record.nonce
      if (record.state !== 'unknown') await transition(from, record, 'unknown')
      const order = await lookupByKey(record.key)
      if (order) await within(SEND_LASTS_MS, cart.loaded()).catch(() => {})
      if (!here()) return
      if (order === undefined) return block(BLOCKED.lookupFailed)
      if (!order) {
        await records.clear(from, record.key)
        if (here()) free()
        return
      }
      if (!cart.lines().length) effects.landOnPickup(order, false)
      else void offerEarlier(order, LANDED_AT_VISIT)
      await close(from, record.key)
      if (here()) free()
    },

    focus() {
      focused = true
      followUser()
      if (!state().ready) void flow.readPending()
    },

    blur() {
      focused = false
      visit++
      // On the way to their orders. A record that nobody can read must not close the cart for good.
      if (sentToLook) void records.discard(owner)
      sentToLook = false
    },
  }
  return flow
}
