import { textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore, type Readable } from '@/lib/store'
import { clearUpAtPress, clearUpAtVisit } from './earlier'
import { type CheckoutEffects, type Errand, tell } from './effects'
import { landOrder } from './landing'
import { BLOCKED, HELD_BY_LAST, notNoted, notNow, STILL_LOOKING } from './lines'
import { type CheckoutSnapshot, orderPayload } from './payload'
import { answerRefusal, refusalOf } from './refusal'
import { sendOrder } from './sending'

export interface OrderFlowState {
  /** An order is being made. */
  busy: boolean
  /** Nothing is left open of an earlier order. */
  ready: boolean
  /** Why nothing can be ordered until an earlier order is cleared up. */
  blockReason: string | null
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

/**
 * Makes exactly one order of a basket, whatever happens to the reply, the app or the screen. Every order has
 * a key, which is on the phone before the order leaves and stays there until the order has been shown. It is
 * sent again under the same key only, and nothing new is ordered before the server has said how it ended.
 */
export function createCartOrderFlow(effects: CheckoutEffects): CartOrderFlow {
  const { records, cart } = effects
  const store = createStore<OrderFlowState>({ busy: false, ready: false, blockReason: null })
  const state = store.getSnapshot
  const signedIn = () => textOf(effects.user()?.id) || 'guest'

  let owner = signedIn()
  let writeFailures = 0
  /** The record of the last order can't be read, so the guest was asked to check their orders for it. */
  let sentToLook = false
  let focused = false
  /** Counts the visits to the screen: what began in one shows nothing in the next. */
  let visit = 0
  /** Counts the looks for an earlier order: only the last one goes on. */
  let reading = 0

  function beginErrand(...alsoSame: (() => unknown)[]): Errand {
    const here = stillSame(effects.token, signedIn, () => visit, ...alsoSame)
    return { effects, owner, ownerToken: effects.token(), here }
  }

  function show(change: Partial<OrderFlowState>) {
    const before = state()
    const after = { ...before, ...change }
    store.set(after)
    // An obstacle that has just come up is checked once more: its cause may have been a moment's failure.
    const moved = before.ready !== after.ready || !before.blockReason !== !after.blockReason
    if (focused && moved && !after.ready) void readPending()
  }
  const free = () => show({ ready: true, blockReason: null })
  const block = (blockReason: string) => show({ ready: false, blockReason })

  /** A new user has a record of their own, and nothing to do with the last user's order. */
  function followUser() {
    if (signedIn() === owner) return
    owner = signedIn()
    writeFailures = 0
    store.set({ ...state(), ready: false, blockReason: null })
  }

  async function readPending() {
    followUser()
    reading++
    const errand = beginErrand(() => reading)
    const read = await records.read(errand.owner)
    if (!errand.here()) return
    if (read.found === 'nothing') return free()
    if (read.found !== 'order') return block(BLOCKED[read.found])
    // The server has said once that it has no such order: nobody waits while it is asked again.
    if (read.record.state === 'missing') free()
    const clearing = await clearUpAtVisit(errand, read.record)
    if (!errand.here()) return
    if (clearing === 'unclear') block(BLOCKED.lookupFailed)
    else free()
  }

  async function place(errand: Errand, checkout: CheckoutSnapshot) {
    const stamp = cart.touchedAt()
    const payload = orderPayload(checkout, effects.savedOpts)
    const clearing = await clearUpAtPress(errand, payload)
    if (clearing === 'ended' || !errand.here()) return
    if (clearing === 'unclear') {
      block(BLOCKED.lookupFailed)
      return tell(errand, notNow(BLOCKED.lookupFailed))
    }

    const record = await records.note(errand.owner, payload, stamp)
    writeFailures = record ? 0 : writeFailures + 1
    if (!record) return tell(errand, notNoted(writeFailures))
    if (!errand.here()) return

    const sent = await sendOrder(errand, record, clearing === 'passed over' ? HELD_BY_LAST : '')
    if (sent === 'refused') return
    if (!errand.here()) return leaveForNextVisit(errand, record.key)
    if (sent === 'unknown') return
    landOrder(errand, sent, record)
    effects.reloadOpening()
    await records.finish(errand.owner, record.key)
  }

  /** The guest has left before the order could be shown. Its record stays open, so that the next visit asks for it. */
  async function leaveForNextVisit(errand: Errand, key: string) {
    await records.doubt(errand.owner, key)
    if (errand.owner === owner && records.inDoubt(owner)?.key === key) show({ ready: false })
  }

  async function submit() {
    followUser()
    const { busy, ready, blockReason } = state()
    let checkout = effects.checkout()
    if (busy || !checkout.lines.length) return
    const errand = beginErrand()
    if (blockReason) {
      sentToLook = blockReason === BLOCKED.broken
      void readPending()
      return tell(errand, notNow(blockReason))
    }
    if (!ready) return tell(errand, STILL_LOOKING)
    let refusal = refusalOf(checkout, effects.user())
    if (refusal?.because === 'waysUnknown') {
      show({ busy: true })
      await effects.loadWaysToPay()
      show({ busy: false })
      if (!errand.here()) return
      checkout = effects.checkout()
      refusal = refusalOf(checkout, effects.user())
    }
    if (refusal) return answerRefusal(refusal, effects)

    // The press looks for an earlier order itself.
    reading++
    show({ busy: true })
    try {
      await place(errand, checkout)
    } finally {
      show({ busy: false })
    }
  }

  return {
    getSnapshot: state,
    subscribe: store.subscribe,
    submit,
    readPending,

    focus() {
      focused = true
      followUser()
      if (!state().ready) void readPending()
    },

    blur() {
      focused = false
      visit++
      // The guest now goes to check their orders. A record that nobody can read must not close the cart for good.
      if (sentToLook) void records.discard(owner)
      sentToLook = false
    },
  }
}
