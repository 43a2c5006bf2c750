import { req, sent } from './request'

// The user's own version of the companion, kept and changed on the server.

export interface TuningCardPayload {
  title?: string
  label?: string
  version?: number
  creator_no?: number
  items?: { k: string; v: string }[]
  ui_items?: { k: string; v: string }[]
  waitlist?: string
}

export interface TuningCard {
  payload?: TuningCardPayload
}

export interface TuningState {
  /** Whether the record holds a look of the screens; if not, the phone keeps none. */
  v15?: boolean
  version?: number
  label?: string
  /** The look as the server sent it: whoever draws with it checks it first. */
  ui?: unknown
  card?: TuningCard | null
}

export interface DiffLine {
  op: '+' | '-' | ' '
  line: string
}

export interface RewriteResult {
  ok?: boolean
  v15?: boolean
  reply?: string
  steps?: { name?: string; ok?: boolean; ms?: number; note?: string; lines?: string[] }[]
  diff?: DiffLine[]
  changed?: { line: string }[]
  refused?: { text?: string; reason?: string; locked?: boolean }[]
  from_label?: string
  to_label?: string
  version?: number
  previous_version?: number
  ui?: unknown
  ui_changed?: boolean
  before_ui?: unknown
  previous_ui?: unknown
  card?: TuningCard | null
}

export interface RollbackReply {
  ok?: boolean
  /** Why it did not roll back. */
  reply?: string
  version?: number
  card?: TuningCard | null
}

export interface TuningVersion {
  version?: number
  label?: string
  kind?: 'apply' | 'rollback' | 'reset'
  ui?: unknown
  ui_spec?: unknown
  ui_changed?: boolean
  fields?: string[]
  said?: string
  diff?: DiffLine[]
  created_at?: string
  event_id?: string
  task_id?: string
  id?: string
  at?: string | number
}

export interface VersionHistory {
  label?: string
  creator_no?: number
  /** Newest first. */
  items?: TuningVersion[]
}

const PATH = '/api/me/doujuan-tuning'

export const tuningGet = () => req<TuningState>(PATH)

/**
 * `version` is the one that the user saw while writing, or null. `call` is the form of address that the phone uses: the
 * user may have chosen it there, where no version tells of it.
 */
export const tuningRewrite = (text: string, version: number | null = null, call?: string) =>
  req<RewriteResult>(`${PATH}/rewrite`, { ...sent('POST', { text, version, call }), timeoutMs: 30_000 })

export const tuningRollback = (version: number) => req<RollbackReply>(`${PATH}/rollback`, sent('POST', { version }))

export const tuningHistory = () => req<VersionHistory>(`${PATH}/history`)
