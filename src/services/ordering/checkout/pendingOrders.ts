import type { OrderRecord } from '@/api/orders'
import { within } from '@/lib/pause'
import { fieldsOf, numberOf, parseJson, textOf } from '@/lib/shape'
import type { KeyValueStore } from '@/platform/contract'
import { storage } from '@/platform/storage'
import type { OrderPayload } from './payload'

// What the phone remembers of an order until it knows how it ended. One record for each user, written
// before the order leaves: whatever happens then, the next visit to the cart can ask for it by its key.

export interface PendingOrderRecord {
  key: string
  payloadHash: string
  nonce: string
  payload: OrderPayload
  ts: number
  /** The cart's change stamp when the order was made. It counts for one run of the app only. */
  stamp: number | null
  /** "pending": being sent. "unknown": nobody knows whether it arrived. "done": over. */
  state: 'pending' | 'unknown' | 'done'
  at: number
}

export type PendingRead =
  | { found: 'nothing' }
  | { found: 'order'; record: PendingOrderRecord }
  /** A record is there and can't be understood. */
  | { found: 'broken' }
  /** The phone does not say whether there is one. */
  | { found: 'unreadable' }

/** A reply's body has no time limit of its own; after this time a send is taken for lost. */
export const SEND_LASTS_MS = 20_000

export interface PendingOrders {
  read(owner: string): Promise<PendingRead>
  /** False when the phone did not take it; it is remembered for this run all the same. */
  write(owner: string, record: PendingOrderRecord): Promise<boolean>
  /** Takes away the record of this order, and none that another order has put in its place. */
  clear(owner: string, key: string): Promise<void>
  /** Takes away whatever is there. */
  discard(owner: string): Promise<void>
  /** The order has landed and was shown. */
  finish(owner: string, key: string): Promise<void>
  isFinished(key: string): boolean
  /** The owner's last order while it may have arrived and nobody has shown it. */
  inDoubt(owner: string): PendingOrderRecord | null
  /** Whether this order may speak for its owner, or another one has taken its place. */
  owns(owner: string, key: string): boolean
  /** The whole app knows of a key that it is being sent, until the promise settles. */
  sending(key: string, sent: Promise<OrderRecord>): void
  /** Resolves when the key is not being sent any more. */
  sent(key: string): Promise<void>
}

const keyOf = (owner: string) => `lanhe_pending_order:${owner}`
const doneKeyOf = (owner: string) => `${keyOf(owner)}:done`

/** null for a record without what a lookup needs. */
function recordOf(value: unknown): PendingOrderRecord | null {
  const given = fieldsOf(value)
  const key = textOf(given.key)
  if (!key) return null
  return {
    key,
    payloadHash: textOf(given.payloadHash),
    nonce: textOf(given.nonce),
    payload: fieldsOf(given.payload) as unknown as OrderPayload,
    ts: numberOf(given.ts) ?? 0,
    stamp: null,
    state: given.state === 'pending' ? 'pending' : 'unknown',
    at: numberOf(given.at) ?? 0,
  }
}

export function createPendingOrders(disk: KeyValueStore): PendingOrders {
  /** The last record of each owner in this run. It is newer than the stored one, and there when the storage fails. */
  const mirror = new Map<string, PendingOrderRecord>()
  const finished = new Set<string>()
  const underWay = new Map<string, Promise<unknown>>()

  const save = async (key: string, value: object) => {
    try {
      await disk.set(key, JSON.stringify(value))
      return true
    } catch {
      return false
    }
  }

  const orders: PendingOrders = {
    async read(owner) {
      const text = await disk.get(keyOf(owner)).catch(() => undefined)
      const done = parseJson(await disk.get(doneKeyOf(owner)).catch(() => null))
      const kept = mirror.get(owner)
      if (kept) return finished.has(kept.key) ? { found: 'nothing' } : { found: 'order', record: kept }
      if (text === undefined) return { found: 'unreadable' }
      const stored = parseJson(text)
      if (stored === null) return { found: 'nothing' }

      const { key, state } = fieldsOf(stored)
      const over = state === 'done' || state === 'expired' || finished.has(textOf(key))
      if (over || (key && key === fieldsOf(done).key)) {
        await orders.discard(owner)
        return { found: 'nothing' }
      }
      const record = recordOf(stored)
      if (!record) return { found: 'broken' }
      mirror.set(owner, record)
      return { found: 'order', record }
    },

    write(owner, record) {
      mirror.set(owner, record)
      return save(keyOf(owner), record)
    },

    async clear(owner, key) {
      if (orders.owns(owner, key)) await orders.discard(owner)
    },

    async discard(owner) {
      mirror.delete(owner)
      await disk.remove(keyOf(owner), doneKeyOf(owner)).catch(() => {})
    },

    async finish(owner, key) {
      finished.add(key)
      if (!orders.owns(owner, key)) return
      const at = Date.now()
      // Either of the two is enough for the next read, should the phone fail to take the record away.
      await Promise.all([save(keyOf(owner), { key, state: 'done', at }), save(doneKeyOf(owner), { key, at })])
      await orders.clear(owner, key)
    },

    isFinished: (key) => finished.has(key),
    inDoubt(owner) {
      const last = mirror.get(owner)
      return last && (last.state === 'unknown' || underWay.has(last.key)) ? last : null
    },
    owns: (owner, key) => (mirror.get(owner)?.key ?? key) === key,

    sending(key, sent) {
      const settled = sent
        .catch(() => {})
        .finally(() => {
          if (underWay.get(key) === settled) underWay.delete(key)
        })
      underWay.set(key, settled)
    },

    async sent(key) {
      const settled = underWay.get(key)
      if (settled) await within(SEND_LASTS_MS, settled).catch(() => {})
    },
  }
  return orders
}

/** Shared by every cart screen of this run. */
export const pendingOrders = createPendingOrders(storage)
