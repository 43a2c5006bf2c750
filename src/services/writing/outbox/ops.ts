import type { WritingDraft } from '@/api/drafts'
import { randomPart, timePart } from '@/lib/ids'
import { fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'

// What the outbox holds, and the questions that are asked of it.

interface Queued {
  /** A local key or the server's id. */
  draftKey: string
  /** The member's id. An op without one is sent for nobody. */
  owner: string | null
  /** Lets the server know a repeat. */
  op_id: string
  at: number
}

interface Text {
  title: string
  body: string
  lang: string
}

export type CreateOp = Queued & Text & { type: 'create'; kind: 'letter' | 'book' }
export type SaveOp = Queued &
  Text & {
    type: 'save'
    chapter_idx: number | null
    base_rev: number | null
    /** Additions since that revision which the writer has seen. One that the text lacks was corrected. */
    known: string[]
  }
export type AudioOp = Queued & { type: 'audio'; uri: string; chapter_idx: number | null }
export type ImportOp = Queued & { type: 'import'; uri: string; name: string; chapter_idx: number | null }
/** Deletes a draft whose create is on its way, once the answer has named it. Carries that create's text. */
export type DeleteOp = Queued & Text & { type: 'delete' }
/** What goes into a draft that is there. */
export type ContentOp = SaveOp | AudioOp | ImportOp
export type OutboxOp = CreateOp | ContentOp | DeleteOp

/** A draft that is not on the server yet, with its newest text. */
export type LocalDraft = (CreateOp | SaveOp) & Pick<CreateOp, 'kind'>

export interface OutboxState {
  /** Oldest first, of all owners together. */
  ops: OutboxOp[]
  /** Leads from a local key to the server's id, and from a letter that takes no more words to the next one's key. */
  idMap: Record<string, string>
  status: 'saved' | 'offline'
  lastSyncedAt: string | null
}

export interface OutboxResult {
  draft?: WritingDraft
  asr?: string
  appended_chars?: number
  filename?: string
  duplicate?: boolean
}

export type OutboxEvent =
  | { kind: 'done'; op: OutboxOp; result: OutboxResult }
  | { kind: 'token_changed'; op: OutboxOp }
  | { kind: 'need_login' | 'offline' | 'dropped'; op: OutboxOp; error: unknown }
  /** The draft takes no more words: the op, and what was queued behind it, go on in a new one. */
  | { kind: 'moved'; op: ContentOp; draftKey: string }
  | { kind: 'idle'; op?: undefined }

export const EMPTY: OutboxState = { ops: [], idMap: {}, status: 'saved', lastSyncedAt: null }

export const newOpId = () => `op_${timePart()}_${randomPart(8)}`
export const newLocalDraftId = () => `local_${timePart()}_${randomPart(6)}`
export const isLocalId = (key: unknown): boolean => typeof key === 'string' && key.startsWith('local_')

export function resolveIn({ idMap }: Pick<OutboxState, 'idMap'>, key: string): string {
  let id = key
  // Bounded, since a damaged record may lead round in a circle.
  for (let step = 0; step < 99 && Object.hasOwn(idMap, id); step++) id = idMap[id] || id
  return id
}

export const ownedBy = ({ ops }: OutboxState, owner: string | null): OutboxOp[] =>
  owner === null ? [] : ops.filter((op) => op.owner === owner)

export const ofDraft = (state: OutboxState, key: string) => (op: OutboxOp) =>
  resolveIn(state, op.draftKey) === resolveIn(state, key)

export const sameOp = (one: OutboxOp) => (other: OutboxOp) => one.op_id === other.op_id

export const hasText = (op: OutboxOp): op is CreateOp | SaveOp => op.type === 'create' || op.type === 'save'
export const isContent = (op: OutboxOp): op is ContentOp => op.type === 'save' || hasFile(op)
export const hasFile = (op: OutboxOp): op is AudioOp | ImportOp => op.type === 'audio' || op.type === 'import'

export const adding = (state: OutboxState, op: OutboxOp): OutboxState => ({ ...state, ops: [...state.ops, op] })

export const without = (state: OutboxState, goes: (op: OutboxOp) => boolean): OutboxState => ({
  ...state,
  ops: state.ops.filter((op) => !goes(op)),
})

function shapeOp(value: unknown): OutboxOp[] {
  const { type, kind, ...op } = fieldsOf(value)
  const queued = {
    draftKey: textOf(op.draftKey),
    owner: textOf(op.owner) || null,
    op_id: textOf(op.op_id) || newOpId(),
    at: numberOf(op.at) ?? 0,
  }
  if (!queued.draftKey) return []
  const text = { title: textOf(op.title), body: textOf(op.body), lang: textOf(op.lang) || 'zh' }
  const chapter_idx = numberOf(op.chapter_idx)
  switch (type) {
    case 'create':
      return [{ type, ...queued, ...text, kind: kind === 'book' ? 'book' : 'letter' }]
    case 'save':
      return [
        { type, ...queued, ...text, chapter_idx, base_rev: numberOf(op.base_rev), known: listOf(op.known).map(textOf) },
      ]
    case 'audio':
      return [{ type, ...queued, uri: textOf(op.uri), chapter_idx }]
    case 'import':
      return [{ type, ...queued, uri: textOf(op.uri), name: textOf(op.name), chapter_idx }]
    case 'delete':
      return [{ type, ...queued, ...text }]
    default:
      return []
  }
}

/** null for what is not a queue at all. */
export function shapeState(value: unknown): OutboxState | null {
  if (!isFields(value)) return null
  const { ops = [], idMap, status, lastSyncedAt } = value
  if (!Array.isArray(ops)) return null
  return {
    ops: ops.flatMap(shapeOp),
    idMap: Object.fromEntries(Object.entries(fieldsOf(idMap)).map(([key, id]) => [key, textOf(id)])),
    status: status === 'offline' ? 'offline' : 'saved',
    lastSyncedAt: textOf(lastSyncedAt) || null,
  }
}
