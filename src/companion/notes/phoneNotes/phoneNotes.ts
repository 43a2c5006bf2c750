import { createChain } from '@/lib/chain'
import { cutText } from '@/lib/text'
import { deletedAccounts, type Identity } from '@/services/account/identity'
import {
  holds,
  MAX_NOTES,
  NOTE_LENGTH,
  type PhoneNote,
  type PhoneNoteDraft,
  type PhoneNoteResult,
  unionOf,
} from '../note'
import { unopposed } from '../privacy'
import { asksToRecall, recallFrom } from './recall'
import { createShelf, newStamp, type Shelf } from './shelf'

// The notes that the user keeps only on the phone, and which of them may travel with a request.
// They fail closed: what can't be read is neither written over nor sent. Only `forgetPhoneNotes` rejects.

const SENT_LENGTH = 120

interface Notebook {
  shelf: Shelf
  /** Runs one step at a time: two adds at once would both find the last free place, and push the oldest note out. */
  inOrder: ReturnType<typeof createChain>
  /** The notes for this conversation; never stored. */
  conversation: PhoneNote[]
  /** The draft that found no room, and its last replace whose outcome could not be seen. */
  waiting: { draft: PhoneNoteDraft; tried?: { item: PhoneNote; index: number } } | null
}

const books = new Map<Identity, Notebook>()

function withNotebook<T>(identity: Identity, step: (book: Notebook) => Promise<T>): Promise<T> {
  const book = books.get(identity) ?? {
    shelf: createShelf(identity),
    inOrder: createChain(),
    conversation: [],
    waiting: null,
  }
  books.set(identity, book)
  return book.inOrder(() => step(book))
}

const NOT_WRITTEN: PhoneNoteResult = { ok: false, reason: 'write' }
const NOT_READ: PhoneNoteResult = { ...NOT_WRITTEN, readFailed: true }

const stored = ({ truncated }: PhoneNoteDraft): PhoneNoteResult => ({ ok: true, ...(truncated && { truncated }) })

async function newNote(shelf: Shelf, draft: PhoneNoteDraft): Promise<PhoneNote> {
  // The note's stamp must be later than those of all revokes, or an old revoke would hold the note back.
  await shelf.loadTombs()
  const egress = draft.egress !== false
  return { text: cutText(draft.text, NOTE_LENGTH), at: newStamp(), egress, ...(egress && draft.once && { once: true }) }
}

/** With no room on the phone the draft waits for `replacePhoneNote`. */
export function addPhoneNoteDetailed(identity: Identity, draft: PhoneNoteDraft): Promise<PhoneNoteResult> {
  return withNotebook(identity, async (book) => {
    if (draft.deny) return { ok: true }
    if (!draft.text || deletedAccounts.has(identity)) return NOT_WRITTEN
    const { shelf } = book
    const onDevice = draft.scope !== 'session'

    const readable = await shelf.readNotes()
    const count = shelf.cached()?.length ?? 0
    const old = readable?.find(({ text }) => text === draft.insteadOf)
    if (readable && old)
      return (await shelf.swap(readable, old, await newNote(shelf, draft))) ? stored(draft) : NOT_WRITTEN
    if (onDevice && !readable && count < MAX_NOTES) return NOT_READ
    if (draft.revokeOld && !(await shelf.revoke(draft.text))) return NOT_WRITTEN
    if (onDevice && count >= MAX_NOTES) {
      book.waiting = { draft }
      return { ok: false, reason: 'full', count, max: MAX_NOTES, ...(draft.revokeOld && { revoked: true }) }
    }

    const note = await newNote(shelf, draft)
    if (onDevice) return (await shelf.add(note)) ? stored(draft) : NOT_WRITTEN
    book.conversation = unionOf(book.conversation, [note])
    return stored(draft)
  })
}

export const addPhoneNote = async (identity: Identity, draft: PhoneNoteDraft): Promise<boolean> =>
  (await addPhoneNoteDetailed(identity, draft)).ok

export const waitingPhoneNote = (identity: Identity): PhoneNoteDraft | null =>
  books.get(identity)?.waiting?.draft ?? null

/** Puts the waiting draft in place of note number `index`; the oldest is 1. */
export function replacePhoneNote(identity: Identity, index: number): Promise<PhoneNoteResult> {
  return withNotebook(identity, async (book) => {
    const { shelf, waiting } = book
    if (!waiting) return { ok: false, reason: 'no_draft' }
    const { draft, tried } = waiting
    const replaced = (number: number) => {
      book.waiting = null
      return { ...stored(draft), replaced: number }
    }

    const notes = await shelf.readNotes()
    if (!notes) return NOT_READ
    // The last try had worked after all. Another would cost a second note.
    if (tried && holds(notes, tried.item)) return replaced(tried.index)
    const gone = notes[index - 1]
    if (!gone) return { ok: false, reason: 'bad_index', index, count: notes.length }
    if (draft.revokeOld && !(await shelf.revoke(draft.text))) return NOT_WRITTEN

    const item = await newNote(shelf, draft)
    waiting.tried = { item, index }
    return (await shelf.swap(notes, gone, item)) ? replaced(index) : NOT_WRITTEN
  })
}

/** For a deleted account. The notebook keeps its chain, so that steps which wait on it find it empty. */
export const forgetPhoneNotes = (identity: Identity): Promise<void> =>
  withNotebook(identity, async (book) => {
    Object.assign(book, { shelf: createShelf(identity), conversation: [], waiting: null })
    await book.shelf.erase()
  })

async function sendable({ shelf, conversation }: Notebook): Promise<PhoneNote[]> {
  if (!(await shelf.loadTombs())) return []
  const onDevice = shelf.cached() ?? (await shelf.readNotes()) ?? []
  const allowed = [...onDevice, ...conversation].filter((note) => shelf.mayGoOut(note) && unopposed(note.text))
  if (!allowed.some((note) => note.once)) return unionOf(allowed)

  const ledgerKnown = await shelf.loadLedger()
  return unionOf(allowed.filter((note) => !note.once || (ledgerKnown && shelf.mayGoOut(note))))
}

/** Spends the once-notes among `notes`, and leaves them out when that can't be recorded. */
async function takeOut({ shelf }: Notebook, notes: PhoneNote[]): Promise<PhoneNote[]> {
  const once = notes.filter((note) => note.once)
  return !once.length || (await shelf.spend(once)) ? notes : notes.filter((note) => !note.once)
}

const textsOf = (notes: PhoneNote[]) => notes.map(({ text }) => cutText(text, SENT_LENGTH))

/** The notes that may go out now. With `consume` the once-notes among them are spent: send what it gives. */
export function phoneNotesContext(identity: Identity, { consume = true } = {}): Promise<{ phoneNotes?: string[] }> {
  return withNotebook(identity, async (book) => {
    const allowed = await sendable(book)
    const notes = consume ? await takeOut(book, allowed) : allowed
    return notes.length ? { phoneNotes: textsOf(notes) } : {}
  })
}

type WithPhoneNotes<Summary> = Partial<Omit<Summary, 'bodyConsentNeeded'>> & { phoneNotes: string[] }

/** The summary with the notes that may go out; null when none may. */
export async function phoneNotesForRequest<Summary extends object>(
  identity: Identity,
  buildSummary?: () => Promise<Summary | null> | Summary | null,
): Promise<WithPhoneNotes<Summary> | null> {
  const before = await withNotebook(identity, sendable)
  if (!before.length) return null
  const summary = await Promise.resolve()
    .then(buildSummary)
    .catch(() => null)

  // A note that was withdrawn meanwhile is not sent. A new one waits for the next request, unspent.
  const notes = await withNotebook(identity, async (book) => {
    const still = (await sendable(book)).filter((note) => holds(before, note))
    return takeOut(book, still)
  })
  if (!notes.length) return null
  const { bodyConsentNeeded: _, ...context }: { bodyConsentNeeded?: unknown } = summary ?? {}
  return { ...context, phoneNotes: textsOf(notes) } as WithPhoneNotes<Summary>
}

/** The answer to a question about a note, from the notes in memory; null when the text is no such question. */
export function phoneLocalRecallSync(identity: Identity, question: string): string | null {
  const book = books.get(identity)
  return book ? recallFrom([...(book.shelf.cached() ?? []), ...book.conversation], question) : null
}

export async function phoneLocalRecall(identity: Identity, question: string): Promise<string | null> {
  if (!asksToRecall(question)) return null
  await withNotebook(identity, async ({ shelf }) => shelf.cached() ?? shelf.readNotes())
  return phoneLocalRecallSync(identity, question)
}
