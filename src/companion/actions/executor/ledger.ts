import type { ReceiptBody } from '@/companion/honesty/receipts'
import { createKeyedChain } from '@/lib/keyedChain'
import { type Fields, fieldsOf, isFields, numberOf, textOf } from '@/lib/shape'
import { storage } from '@/platform/storage'
import { deletedAccounts, GUEST, type Identity } from '@/services/account/identity'
import { readRecord, writeRecord } from '@/services/storage/record'

// The same action can reach the phone more than once: a turn whose stream broke is sent again whole.
// The ledger knows the actions that ran, also before a restart; the claims know those that run now.

/**
 * prepared: the run began and its end is not known. unknown: it may have written the body record.
 * failed: it certainly did not. done: it ended, well or badly, and is never run again.
 */
const STATES = ['prepared', 'unknown', 'failed', 'done'] as const

export interface ExecLedgerEntry {
  /** The action's content, as `execHash` gives it. */
  h: string
  st: (typeof STATES)[number]
  /** The body record's merge sequence; the same in every attempt. */
  seq?: number
  tool: string
  ok?: boolean
  receipt?: ReceiptBody | null
  /** When the entry was last written. */
  at: number
}

export type LedgerRead =
  { status: 'absent' | 'valid'; entries: Map<string, ExecLedgerEntry> } | { status: 'unknown'; entries: null }

const MOST_ENTRIES = 300

const keyOf = (identity: Identity) => `lanhe_exec_ledger_v1:${identity || GUEST}`

function canon(value: unknown): string {
  if (Array.isArray(value)) return `[${Array.from(value, canon).join(',')}]`
  if (!isFields(value)) return JSON.stringify(value ?? null)
  const names = Object.keys(value).sort()
  return `{${names.map((name) => `${JSON.stringify(name)}:${canon(value[name])}`).join(',')}}`
}

/** Equal exactly for actions of the same content, in whatever order its members came. */
export const execHash = (tool = '', args: Fields = {}, result: Fields = {}): string => canon({ tool, args, result })

function shapeEntry(stored: Fields): ExecLedgerEntry {
  return {
    h: textOf(stored.h),
    st: STATES.find((state) => state === stored.st) ?? 'failed',
    seq: numberOf(stored.seq) ?? undefined,
    tool: textOf(stored.tool),
    ok: stored.ok === undefined ? undefined : Boolean(stored.ok),
    receipt: stored.receipt === undefined ? undefined : isFields(stored.receipt) ? stored.receipt : null,
    at: numberOf(stored.at) ?? 0,
  }
}

function shapeLedger(value: unknown): Map<string, ExecLedgerEntry> | null {
  const { entries } = fieldsOf(value)
  if (!isFields(entries)) return null
  return new Map(Object.entries(entries).flatMap(([id, entry]) => (isFields(entry) ? [[id, shapeEntry(entry)]] : [])))
}

/** Never rejects. */
export async function readLedger(identity: Identity): Promise<LedgerRead> {
  const stored = await readRecord(keyOf(identity), shapeLedger)
  if (stored.state === 'unreadable') return { status: 'unknown', entries: null }
  return stored.state === 'value'
    ? { status: 'valid', entries: stored.value }
    : { status: 'absent', entries: new Map() }
}

/** The entry being written always stays: after the clock was set back it would look like the oldest. */
function dropOldest(entries: Map<string, ExecLedgerEntry>, written: string) {
  if (entries.size <= MOST_ENTRIES) return
  const oldestFirst = [...entries].filter(([id]) => id !== written).sort(([, a], [, b]) => a.at - b.at)
  for (const [id] of oldestFirst.slice(0, entries.size - MOST_ENTRIES)) entries.delete(id)
}

const inOrder = createKeyedChain()

/** Lays `fields` over the action's entry. Rejects, with nothing written, when the ledger can't be read or saved. */
export function putLedger(
  identity: Identity,
  actionId: string,
  fields: Omit<ExecLedgerEntry, 'at'>,
): Promise<ExecLedgerEntry> {
  const key = keyOf(identity)
  return inOrder(key, async () => {
    const { entries } = await readLedger(identity)
    if (!entries || deletedAccounts.has(identity)) throw new Error('ledger_unknown')
    const entry = { ...entries.get(actionId), ...fields, at: Date.now() }
    entries.set(actionId, entry)
    dropOldest(entries, actionId)
    await writeRecord(key, { v: 1, entries: Object.fromEntries(entries) })
    return entry
  })
}

export const forgetLedger = (identity: Identity): Promise<void> =>
  inOrder(keyOf(identity), () => storage.remove(keyOf(identity)))

/** What a repeat of an action learns of its first run. */
export interface FirstRun {
  ok: boolean
  receipt: ReceiptBody | null
}

export type ExecClaim =
  /** `done` must be called once, whatever becomes of the run. */
  | { state: 'new'; done(outcome: FirstRun): void }
  | { state: 'dup'; completion: Promise<FirstRun> }
  | { state: 'conflict' }

const inflight = new Map<string, { hash: string; completion: Promise<FirstRun> }>()

export function claimInflight(identity: Identity, actionId: string, hash: string): ExecClaim {
  const key = `${identity || GUEST}|${actionId}`
  const first = inflight.get(key)
  if (first) return first.hash === hash ? { state: 'dup', completion: first.completion } : { state: 'conflict' }

  let complete = (_outcome: FirstRun) => {}
  const completion = new Promise<FirstRun>((resolve) => {
    complete = resolve
  })
  inflight.set(key, { hash, completion })
  return {
    state: 'new',
    done(outcome) {
      inflight.delete(key)
      complete(outcome)
    },
  }
}
