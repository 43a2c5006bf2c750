import type { OrderRecord } from '@/api/orders'
import { createChain } from '@/lib/chain'
import { fieldsOf, numberOf, parseJson, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import type { KeyValueStore } from '@/platform/contract'
import { storage } from '@/platform/storage'
import { tabs } from '@/platform/tabs'
import { idempotencyKey, newNonce, type OrderPayload, payloadHash } from './payload'

// What the phone remembers of an order until it knows how it ended. One record for each user, written
// before the order leaves: whatever happens then, the next visit to the cart can ask for it by its key.

export interface PendingOrderRecord {
  key: string
  payloadHash: string
  nonce: string
  /** As last sent. */
  payload: OrderPayload
  ts: number
  /** The cart's change stamp when the order was made. It counts for one run of the app only. */
  stamp: number | null
  /** "pending": being sent. "unknown": nobody knows whether it arrived. "missing": it had not, when last asked. */
  state: 'pending' | 'unknown' | 'missing'
  at: number
}

export type PendingRead =
  | { found: 'nothing' }
  | { found: 'order'; record: PendingOrderRecord }
  /** A record is there and can't be understood. */
  | { found: 'broken' }
  /** The phone does not say whether there is one. */
  | { found: 'unreadable' }

/** For this long an order may still arrive, although the server has said that it has none. */
const MAY_ARRIVE_FOR_MS = 2 * 60_000

export interface PendingOrders {
  read(owner: string): Promise<PendingRead>
  /**
   * Writes the record of an order about to leave; null when the phone did not take it. Until an order has been shown, the
   * same payload gets the same key, also when it is ordered in two tabs at once.
   */
  note(owner: string, payload: OrderPayload, stamp: number): Promise<PendingOrderRecord | null>
  /** False when the phone did not take it. */
  write(owner: string, record: PendingOrderRecord): Promise<boolean>
  /** Nobody waits for the reply to this order any more. Like the next two, it touches no other order's record. */
  doubt(owner: string, key: string): Promise<void>
  /** The server had no such order when it was asked. The record stays for as long as the order may yet arrive. */
  notFound(owner: string, key: string, askedAt: number): Promise<void>
  clear(owner: string, key: string): Promise<void>
  /** Takes away whatever is there. */
  discard(owner: string): Promise<void>
  /** The order has landed and was shown. */
  finish(owner: string, key: string): Promise<void>
  /** The owner's last order while it may have arrived and nobody has shown it. */
  inDoubt(owner: string): PendingOrderRecord | null
  /** The whole app knows of a key that it is being sent, until the promise settles. */
  sending(key: string, sent: Promise<OrderRecord>): void
  /** Resolves when the key is not being sent any more. */
  sent(key: string): Promise<void>
}

const KEY = 'lanhe_pending_order'

const keyOf = (owner: string) => `${KEY}:${owner}`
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
    state: given.state === 'pending' || given.state === 'missing' ? given.state : 'unknown',
    at: numberOf(given.at) ?? 0,
  }
}

export function createPendingOrders(disk: KeyValueStore): PendingOrders {
  /** The last record of each owner in this run. It is newer than the stored one, and there when the storage fails. */
  const mirror = new Map<string, PendingOrderRecord>()
  /** The last part of each owner's next order key. It outlives a record whose order was never made. */
  const nonces = new Map<string, string>()
  const finished = new Set<string>()
  const underWay = new Map<string, Promise<unknown>>()
  /** The last order of each owner that another tab has shown. */
  const landedElsewhere = new Map<string, Pick<PendingOrderRecord, 'key' | 'payloadHash' | 'at'>>()
  tabs.onTold(KEY, (message) => {
    const { owner, key, payloadHash, at } = fieldsOf(message)
    landedElsewhere.set(textOf(owner), { key: textOf(key), payloadHash: textOf(payloadHash), at: numberOf(at) ?? 0 })
  })
  const inTurn = createChain()

  const save = (key: string, value: object) => succeeds(inTurn(() => disk.set(key, JSON.stringify(value))))

  function remember(owner: string, record: PendingOrderRecord) {
    mirror.set(owner, record)
    nonces.set(owner, record.nonce)
  }

  /** The owner's record, while its order has not been shown and, given a key, while it is that order's. */
  function openRecord(owner: string, key?: string): PendingOrderRecord | null {
    const record = mirror.get(owner)
    return record && !finished.has(record.key) && record.key === (key ?? record.key) ? record : null
  }

  const landedSince = (owner: string, moment: number) => {
    const last = landedElsewhere.get(owner)
    return last && last.at >= moment ? last : null
  }

  async function openInAnyTab(owner: string): Promise<PendingOrderRecord | null> {
    const record = recordOf(parseJson(await inTurn(() => disk.get(keyOf(owner))).catch(() => null)))
    return record && !finished.has(record.key) ? record : null
  }

  async function transition(owner: string, record: PendingOrderRecord, state: PendingOrderRecord['state']) {
    const next = { ...record, state, at: Date.now() }
    remember(owner, next)
    await save(keyOf(owner), next)
  }

  const orders: PendingOrders = {
    async read(owner) {
      const [text, marker] = await inTurn(() =>
        Promise.all([disk.get(keyOf(owner)).catch(() => undefined), disk.get(doneKeyOf(owner)).catch(() => null)]),
      )
      if (mirror.has(owner)) {
        const kept = openRecord(owner)
        return kept ? { found: 'order', record: kept } : { found: 'nothing' }
      }
      if (text === undefined) return { found: 'unreadable' }
      const stored = parseJson(text)
      if (stored === null) return { found: 'nothing' }

      const { key, state } = fieldsOf(stored)
      const over = state === 'done' || state === 'expired' || finished.has(textOf(key))
      if (over || (key && key === fieldsOf(parseJson(marker)).key)) {
        await orders.discard(owner)
        return { found: 'nothing' }
      }
      const record = recordOf(stored)
      if (!record) return { found: 'broken' }
      remember(owner, record)
      return { found: 'order', record }
    },

    note(owner, payload, stamp) {
      const pressedAt = Date.now()
      return tabs.alone(keyOf(owner), async () => {
        const now = Date.now()
        const hash = payloadHash(payload)
        const kept = nonces.get(owner)
        const nonce = kept && !finished.has(idempotencyKey(owner, payload, kept)) ? kept : newNonce(now)
        // An order whose price has changed keeps the key of its first price, which can't be worked out from the new one.
        const open = [await openInAnyTab(owner), openRecord(owner), landedSince(owner, pressedAt)]
        const last = open.find((record) => record?.payloadHash === hash)
        const key = last?.key ?? idempotencyKey(owner, payload, nonce)
        const record = { key, payloadHash: hash, nonce, payload, ts: now, stamp, state: 'pending', at: now } as const
        return (await orders.write(owner, record)) ? record : null
      })
    },

    async write(owner, record) {
      const before = openRecord(owner)
      remember(owner, record)
      if (await save(keyOf(owner), record)) return true
      // An order that does not leave must not take the place of one that has.
      if (before && mirror.get(owner) === record) mirror.set(owner, before)
      return false
    },

    async doubt(owner, key) {
      const record = openRecord(owner, key)
      if (record?.state === 'pending') await transition(owner, record, 'unknown')
    },

    async notFound(owner, key, askedAt) {
      const record = openRecord(owner, key)
      if (!record) return
      if (askedAt - record.ts >= MAY_ARRIVE_FOR_MS) await orders.discard(owner)
      else if (record.state !== 'missing') await transition(owner, record, 'missing')
    },

    async clear(owner, key) {
      if (mirror.get(owner)?.key === key) await orders.discard(owner)
    },

    async discard(owner) {
      mirror.delete(owner)
      await inTurn(() => disk.remove(keyOf(owner), doneKeyOf(owner))).catch(() => {})
    },

    async finish(owner, key) {
      const isOwn = openRecord(owner, key)
      finished.add(key)
      if (!isOwn) return
      // Whatever is ordered next is another order.
      nonces.delete(owner)
      const at = Date.now()
      tabs.tell(KEY, { owner, key, payloadHash: isOwn.payloadHash, at })
      // Either of the two is enough for the next read, should the phone fail to take the record away.
      await Promise.all([save(keyOf(owner), { key, state: 'done', at }), save(doneKeyOf(owner), { key, at })])
      await orders.clear(owner, key)
    },

    inDoubt(owner) {
      const last = openRecord(owner)
      return last && (last.state !== 'pending' || underWay.has(last.key)) ? last : null
    },

    sending(key, sent) {
      const settled = succeeds(sent).finally(() => {
        if (underWay.get(key) === settled) underWay.delete(key)
      })
      underWay.set(key, settled)
    },

    async sent(key) {
      await underWay.get(key)
    },
  }
  return orders
}

/** Shared by every cart screen of this run. */
export const pendingOrders = createPendingOrders(storage)
