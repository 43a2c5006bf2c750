import type { SentRequest, SimulatedPhone } from '@testing/simulatedPhone'
import type { OrderRecord } from '@/api/orders'
import { canonItems, qtyOf } from './cartItems'

// What must hold of basket and orders in the simulation, judged by what the guest did and saw and the server got.

type Lines = Parameters<typeof qtyOf>[0]

/** Nothing can be asked of a basket while the network has lost a tap for good, or changed the order of two. */
export function watchBasket({ fault }: SimulatedPhone) {
  const taps = new Map<string, number>()
  let spoilt = false
  let lastWriteFailed = false
  let readIsDue = false
  /** A tap may come after the read. */
  let isLate = false

  function holdsTaps(where: string, lines: Lines) {
    for (const [id, qty] of taps) if (!spoilt && qtyOf(lines, id) !== qty) fault(`a tap is undone ${where}`)
  }
  function changedElsewhere() {
    taps.clear()
    readIsDue = false
  }

  return {
    holdsTaps,
    changedElsewhere,
    tapped: (id: string, qty: number) => void taps.set(id, qty),
    readAsked() {
      readIsDue = true
    },
    killed() {
      spoilt = true
    },
    sent({ method, mishap }: SentRequest) {
      if (method === 'GET') readIsDue &&= !mishap
      else {
        spoilt ||= lastWriteFailed && mishap !== null
        lastWriteFailed = mishap !== null
        isLate ||= mishap === 'arrives late'
      }
    },
    atRest(shown: Lines, kept: Lines) {
      holdsTaps('on the server', kept)
      if (!spoilt && !isLate && readIsDue && canonItems(shown) !== canonItems(kept))
        fault('a read of the basket was never made')
      changedElsewhere()
      spoilt = false
      isLate = false
    },
  }
}

/** One wish lasts until an order is shown, or until the button is pressed for other dishes or with another note. */
export function watchOrders({ fault, disk }: SimulatedPhone, orderOf: (key: string) => OrderRecord | undefined) {
  const wishOf = new Map<string, number>()
  const shown = new Set<string>()
  const shownInThisRun = new Set<string>()
  /** Shown, and the phone has got as far as noting that. */
  const over = new Set<string>()
  const notFound = new Set<string>()
  let wish = 0
  let ticket = ''
  let lastSent = ''

  function isOpen(key: string) {
    const record = JSON.parse(disk.get('lanhe_pending_order:1') ?? '{}')
    return record.key === key && record.state !== 'done'
  }

  return {
    pressed(lines: Lines, note: string) {
      const wanted = canonItems(lines) + note
      if (wanted !== ticket) wish++
      ticket = wanted
    },
    sent({ headers }: SentRequest) {
      lastSent = headers['Idempotency-Key'] ?? ''
      if (!isOpen(lastSent)) fault('an order left without its key on the phone')
      if (over.has(lastSent)) fault('an order left under the key of one that is over')
      if (!wishOf.has(lastSent)) wishOf.set(lastSent, wish)
    },
    notFound: (key: string) => void notFound.add(key),
    shown({ id }: OrderRecord) {
      for (const key of wishOf.keys()) {
        if (orderOf(key)?.id !== id) continue
        shown.add(key)
        shownInThisRun.add(key)
      }
      wish++
    },
    killed: () => shownInThisRun.clear(),
    look() {
      for (const key of shownInThisRun) if (!isOpen(key)) over.add(key)
    },
    atRest() {
      const made = [...wishOf.keys()].filter(orderOf)
      if (new Set(made.map((key) => wishOf.get(key))).size < made.length) fault('one wish made two orders')
      // The phone keeps one record: an order that arrives only after the next has left can't be asked for.
      const knowable = made.filter((key) => key === lastSent || !notFound.has(key))
      const unseen = knowable.filter((key) => !shown.has(key) && orderOf(key)?.payment_status === 'paid')
      if (unseen.length) fault('the kitchen cooks an order that nobody was shown')
    },
  }
}
