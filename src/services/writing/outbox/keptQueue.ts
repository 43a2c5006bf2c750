import { createChain } from '@/lib/chain'
import { errorText, ToldError } from '@/lib/errorText'
import { parseJson } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { storage } from '@/platform/storage'
import { tabs } from '@/platform/tabs'
import { writeRecord } from '@/services/storage/record'
import { listFiles, nameOf, placeOf, removeFile, removeKept } from './opFiles'
import { EMPTY, hasFile, type OutboxEvent, type OutboxState, shapeState } from './ops'

// The queue on the disk. A change counts at once and is remembered until it is written, so it can be
// laid over a record that is read later: after a failed read, or when another tab has written.

export const OUTBOX_KEY = 'lanhe_writing_outbox_v1'
/** Holds a record that made no sense: someone's words may be in it. */
const GARBLED_KEY = `${OUTBOX_KEY}_garbled`

/** Longer than it takes from copying a file to writing its op, in this tab or another. */
const SWEEP_AFTER_MS = 5000

type Change = (state: OutboxState) => OutboxState

export type KeptQueue = ReturnType<typeof createKeptQueue>

export function createKeptQueue(notify: (event: OutboxEvent | null) => void) {
  const chain = createChain()
  const unwritten: Change[] = []
  /** Files of removed ops. Each stays until the stored queue no longer names it. */
  const spent: string[] = []
  let state = EMPTY
  let isRead = false
  let outdated = false
  let refused = false

  function apply(change: Change) {
    const before = state.ops.filter(hasFile)
    state = change(state)
    const staying = new Set(state.ops.map((op) => op.op_id))
    spent.push(...before.filter((op) => !staying.has(op.op_id)).map(placeOf))
  }

  async function read() {
    const text = await storage.get(OUTBOX_KEY)
    const stored = text === null ? EMPTY : shapeState(parseJson(text))
    if (text && !stored) await storage.set(GARBLED_KEY, text)
    state = stored ?? EMPTY
    if (!isRead) state = { ...state, status: state.ops.length ? 'offline' : 'saved' }
    for (const change of unwritten) apply(change)
    outdated = false
    if (isRead) return
    isRead = true
    tabs.onTold(OUTBOX_KEY, hearOtherTab)
    void sweep().catch(() => {})
    notify(null)
  }

  async function write() {
    const [changes, files] = [unwritten.length, spent.length]
    await writeRecord(OUTBOX_KEY, state)
    unwritten.splice(0, changes)
    tabs.tell(OUTBOX_KEY, null)
    await Promise.all(spent.splice(0, files).map(removeFile))
  }

  /** Reads if need be, then writes what is new. False when the storage failed; the next call tries again. */
  const sync = (): Promise<boolean> =>
    succeeds(
      chain(async () => {
        if (!isRead || outdated) await read()
        if (unwritten.length) await write()
      }),
    ).then(noteOutcome)

  function noteOutcome(worked: boolean): boolean {
    const before = refused
    refused = !worked && unwritten.length > 0
    if (refused !== before) notify(null)
    return worked
  }

  /** Deletes the files that a killed app left without an op. */
  async function sweep() {
    const found = await listFiles()
    if (!found.length) return
    const garbled = (await storage.get(GARBLED_KEY)) ?? ''
    setTimeout(() => {
      const named = new Set([...state.ops.filter(hasFile).map(placeOf), ...spent].map(nameOf))
      for (const name of found) if (!named.has(name) && !garbled.includes(name)) void removeKept(name)
    }, SWEEP_AFTER_MS)
  }

  function hearOtherTab(message: unknown) {
    const event = message as OutboxEvent | null
    outdated = true
    void sync().then(() =>
      notify(event?.kind === 'dropped' ? { ...event, error: new ToldError(String(event.error)) } : event),
    )
  }

  return {
    sync,
    state: () => state,
    /** Whether the stored queue was read. Until then `state` holds only what was added in this run. */
    isRead: () => isRead,
    isWritten: () => !unwritten.length,
    /** The last try to store the changes failed. */
    isRefused: () => refused,
    change(change: Change) {
      unwritten.push(change)
      apply(change)
    },
    /** The tab that sends an op is not always the one whose editor waits for it. */
    tellOtherTabs(event: OutboxEvent) {
      tabs.tell(OUTBOX_KEY, event.kind === 'dropped' ? { ...event, error: errorText(event.error, '') } : event)
    },
  }
}
