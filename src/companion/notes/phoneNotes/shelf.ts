import { fieldsOf, numberOf, parseJson, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { storage } from '@/platform/storage'
import type { Identity } from '@/services/account/identity'
import { writeChecked, writeRecord } from '@/services/storage/record'
import { holds, objectOf, onceIdOf, type PhoneNote, type PhoneNoteTomb, unionOf } from '../note'

// One identity's notes in storage. That a note may no longer go out is written twice: into the note, and into
// the tombstones (revoked) or the ledger (spent). Either alone holds it back, also after a restart.

const TOMBS_KEPT = 32
const SPENT_KEPT = 64
const REWRITES = 2

let lastStamp = 0

/** Later than every stamp made or read so far, also when the phone's clock was set back. */
export function newStamp(): number {
  lastStamp = Math.max(Date.now(), lastStamp + 1)
  return lastStamp
}

function stampOf(value: unknown): number {
  const at = numberOf(value) ?? 0
  lastStamp = Math.max(lastStamp, at)
  return at
}

function noteOf(value: unknown): PhoneNote | null {
  const fields = fieldsOf(value)
  const text = textOf(fields.text)
  return text ? { ...fields, text, at: stampOf(fields.at), egress: fields.egress === true } : null
}

function tombOf(value: unknown): PhoneNoteTomb | null {
  const { obj, at } = fieldsOf(value)
  return textOf(obj) ? { obj: textOf(obj), at: stampOf(at) } : null
}

/** null is unreadable, which is not empty: such a list is never written over. */
async function readList<T>(key: string, entryOf: (value: unknown) => T | null): Promise<T[] | null> {
  try {
    const list = parseJson((await storage.get(key)) || '[]')
    return Array.isArray(list) ? list.flatMap((value) => entryOf(value) ?? []) : null
  } catch {
    return null
  }
}

export type Shelf = ReturnType<typeof createShelf>

/** Its steps never reject. They read, change and write, so run them one after another. */
export function createShelf(identity: Identity) {
  const notesKey = `lanhe_phone_notes_v1:${identity}`
  const tombsKey = `lanhe_phone_notes_tomb_v1:${identity}`
  const ledgerKey = `lanhe_phone_notes_once_spent_v1:${identity}`
  const journalKey = `lanhe_phone_notes_replace_v1:${identity}`

  /** The notes last read; null before the first read that worked. */
  let cached: PhoneNote[] | null = null
  /** What this run stored. A list that has lost one of them gets it back with the next write. */
  let pending: PhoneNote[] = []
  const tombs: PhoneNoteTomb[] = []
  const spent = new Set<string>()

  /** The note as it stands after the revokes and spendings known so far; the same object when none touches it. */
  function settled(note: PhoneNote): PhoneNote {
    if (!note.egress) return note
    if (tombs.some(({ obj, at }) => note.at < at && note.text.includes(obj))) {
      return { ...note, egress: false, revokedAt: Date.now() }
    }
    return spent.has(onceIdOf(note)) ? { ...note, egress: false, once: false, usedAt: Date.now() } : note
  }

  async function readNotes(): Promise<PhoneNote[] | null> {
    const notes = await readList(notesKey, noteOf)
    cached = notes?.sort((a, b) => a.at - b.at) ?? cached
    return notes
  }

  const writeNotes = (notes: PhoneNote[]) => succeeds(writeRecord(notesKey, notes.map(settled)))

  /** False when they can't be read. */
  async function loadTombs(): Promise<boolean> {
    const stored = await readList(tombsKey, tombOf)
    for (const tomb of stored ?? []) {
      if (!tombs.some(({ obj, at }) => obj === tomb.obj && at === tomb.at)) tombs.push(tomb)
    }
    tombs.sort((a, b) => a.at - b.at)
    return stored !== null
  }

  /** False when it can't be read. */
  async function loadLedger(): Promise<boolean> {
    const stored = await readList(ledgerKey, (id) => textOf(id) || null)
    for (const id of stored ?? []) spent.add(id)
    return stored !== null
  }

  /** Writes what is known into the stored notes. True when they hold it all. */
  async function settleStored(): Promise<boolean> {
    const notes = await readNotes()
    if (!notes) return false
    return notes.every((note) => settled(note) === note) || succeeds(writeChecked(notesKey, notes.map(settled)))
  }

  /** Old entries are dropped only once the notes say the same: until then one may be all that holds a note back. */
  async function record(key: string, entries: unknown[], kept: number): Promise<boolean> {
    const inNotes = await settleStored()
    const inList = await succeeds(writeChecked(key, inNotes ? entries.slice(-kept) : entries))
    return inNotes || inList
  }

  return {
    cached: () => cached,
    mayGoOut: (note: PhoneNote) => settled(note).egress,
    readNotes,
    loadTombs,
    loadLedger,

    /** The one step that rejects when the phone fails. */
    erase: () => storage.remove(notesKey, tombsKey, ledgerKey, journalKey),

    /** Withdraws the notes about the same thing as `text`. False when that would not outlast a restart. */
    async revoke(text: string): Promise<boolean> {
      const readable = await loadTombs()
      // With the clock set back, notes that were never read may carry later stamps than this revoke.
      const coversAll = (cached ?? (await readNotes())) !== null
      tombs.push({ obj: objectOf(text), at: newStamp() })
      return (await (readable ? record(tombsKey, tombs, TOMBS_KEPT) : settleStored())) && coversAll
    },

    /** Only after `loadLedger` worked. False when it would not outlast a restart; in this run they are spent anyway. */
    spend(notes: PhoneNote[]): Promise<boolean> {
      for (const note of notes) spent.add(onceIdOf(note))
      return record(ledgerKey, [...spent], SPENT_KEPT)
    },

    /** True once the note was read back. */
    async add(note: PhoneNote): Promise<boolean> {
      const wanted = unionOf(pending, [note])
      let notes = await readNotes()
      for (let writes = 0; notes && writes <= REWRITES; writes++) {
        if (!(await writeNotes(unionOf(notes, wanted)))) return false
        notes = await readNotes()
        if (wanted.every((each) => holds(notes ?? [], each))) break
      }
      if (!notes || !holds(notes, note)) return false
      pending = wanted
      return true
    },

    /** Writes `notes` with `item` in place of `gone`. True once that was read back. */
    async swap(notes: PhoneNote[], gone: PhoneNote, item: PhoneNote): Promise<boolean> {
      const journal = { gone: { text: gone.text, at: gone.at }, item, at: Date.now() }
      if (!(await succeeds(writeRecord(journalKey, journal)))) return false
      const withoutGone = (list: PhoneNote[]) =>
        unionOf(
          list.filter((note) => !holds([gone], note)),
          [item],
        )

      const written = await writeNotes(withoutGone(notes))
      if (written) {
        const after = await readNotes()
        if (!after || !holds(after, item) || holds(after, gone)) return false
        pending = withoutGone(pending)
      }
      await succeeds(storage.remove(journalKey))
      return written
    },
  }
}
