import type { WritingDraft } from '@/api/drafts'
import { fieldsOf, listOf, numberOf, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { readRecord, valueOr, writeRecord } from '@/services/storage/record'

// Moves and removals of chapters that were sent and never answered. A request that the phone has given up may
// still be on its way, so a book that reads as before proves nothing yet. They outlast the screen and the app.

const KEY = 'lanhe_writing_unanswered_v1'
/** Longer than networks and gateways hold on to a request. */
const ON_ITS_WAY_MS = 120_000

interface Call {
  draftId: string
  /** How the book was laid out when the call left. */
  layout: string
  at: number
}

let calls: Call[] = []
let loading: Promise<void> | undefined

const layoutOf = ({ current_chapter, chapters }: WritingDraft) =>
  JSON.stringify([current_chapter, chapters?.map(({ chars }) => chars)])

/** A clock that was set back must not close a book for good. */
const isRecent = ({ at }: Call) => Math.abs(Date.now() - at) < ON_ITS_WAY_MS

const shapeCalls = (value: unknown): Call[] =>
  listOf(value)
    .map(fieldsOf)
    .map(({ draftId, layout, at }) => ({ draftId: textOf(draftId), layout: textOf(layout), at: numberOf(at) ?? 0 }))

const others = (draftId: string) => calls.filter((call) => call.draftId !== draftId && isRecent(call))

async function keep(now: Call[]) {
  calls = now
  await succeeds(writeRecord(KEY, calls))
}

export const unanswered = {
  load() {
    loading ??= readRecord(KEY, shapeCalls).then((stored) => void calls.push(...valueOr(stored, [])))
    return loading
  },

  note: (book: WritingDraft) =>
    keep([...others(book.id), { draftId: book.id, layout: layoutOf(book), at: Date.now() }]),

  forget(draftId: string) {
    if (calls.some((call) => call.draftId === draftId)) void keep(others(draftId))
  },

  /** Whether a call may yet renumber the book, given how the server shows it now. */
  mayRenumber: (book: WritingDraft) =>
    calls.some((call) => call.draftId === book.id && call.layout === layoutOf(book) && isRecent(call)),
}
