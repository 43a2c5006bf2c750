import { AiConsentError, aiAllowed, loadAiConsent } from '@/api/consent'
import {
  writingAppendAudio,
  writingCreateDraft,
  writingDeleteDraft,
  writingImportFile,
  writingUpdateDraft,
} from '@/api/drafts'
import { ApiError } from '@/api/request'
import { getClientId } from '@/api/server'
import { fieldsOf, textOf } from '@/lib/shape'
import { files } from '@/platform/files'
import { placeOf } from './opFiles'
import { type AudioOp, hasFile, type ImportOp, isLocalId, type OutboxOp, type OutboxResult } from './ops'

// One op as a request, and what its failure means.

const FILE_GONE = 'FILE_GONE'
const EXPIRED_CODES = ['UNAUTHORIZED', 'AUTH_REQUIRED', 'SESSION_EXPIRED']

/** Unlike for `isSessionInvalid`, a bare 403 is no lost sign-in here: the server refuses a single draft with it. */
export function isAuthExpired(error: unknown): boolean {
  const { status, code } = fieldsOf(error)
  return status === 401 || EXPIRED_CODES.includes(String(code))
}

export function isRetryable(error: unknown): boolean {
  if (!error) return false
  const { status, code } = fieldsOf(error)
  return code === 'TIMEOUT' || typeof status !== 'number' || !status || status >= 500 || status === 429
}

/** Whether the draft, or its chapter, takes no more words: it was published or deleted. Other words won't do better. */
export function isClosed(error: unknown): boolean {
  const { status, code } = fieldsOf(error)
  return [404, 409, 410].includes(Number(status)) && code !== FILE_GONE
}

/** The op can't go for now, for a reason that does not concern other drafts. */
class HeldUp extends ApiError {}

export const isHeldUp = (error: unknown): boolean => error instanceof HeldUp || error instanceof AiConsentError

export const lacksConsent = (op: OutboxOp): boolean => op.type === 'audio' && !aiAllowed()

async function readFile(op: AudioOp | ImportOp): Promise<string> {
  const uri = placeOf(op)
  try {
    return await files.readBase64(uri)
  } catch {
    const isThere = await files.exists(uri).catch(() => true)
    throw isThere ? new HeldUp('文件读不出来', 'FILE_UNREADABLE') : new ApiError('文件找不到了', FILE_GONE, 410)
  }
}

/** All that comes before the request. Gives the content of the op's file, if it has one. */
export async function prepare(op: OutboxOp, id: string): Promise<string> {
  if (op.type === 'create' || op.type === 'delete') return ''
  if (isLocalId(id)) throw new HeldUp('草稿还没建上', 'TIMEOUT')
  if (op.type === 'audio') await loadAiConsent()
  if (lacksConsent(op)) throw new AiConsentError()
  return hasFile(op) ? readFile(op) : ''
}

function request(op: OutboxOp, id: string, content: string): Promise<OutboxResult> {
  const { op_id } = op
  if (op.type === 'create') {
    return writingCreateDraft({ title: op.title, body: op.body, lang: op.lang, kind: op.kind, op_id })
  }
  if (op.type === 'delete') return writingDeleteDraft(id)
  const place = { op_id, chapter_idx: op.chapter_idx ?? undefined }
  if (op.type === 'audio') return writingAppendAudio(id, content, 'm4a', place)
  if (op.type === 'import') return writingImportFile(id, op.name, content, place)
  const { title, body, lang, base_rev } = op
  // The server puts back what other installs have written since `base_rev`, and by this name knows what is our own.
  return writingUpdateDraft(id, { cid: getClientId(), title, body, lang, base_rev: base_rev ?? undefined, ...place })
}

/** The request leaves with the token of this very moment. `id` is what the op's key resolves to. */
export async function sendOp(op: OutboxOp, id: string, content: string): Promise<OutboxResult> {
  const answer = await request(op, id, content)
  const draftId = textOf(answer.draft?.id)
  if (answer.draft && draftId) return { ...answer, draft: { ...answer.draft, id: draftId } }
  const accepted = op.type === 'delete' || answer.duplicate === true || typeof answer.asr === 'string'
  if (accepted && !isLocalId(id)) return answer
  // The sign-in page of a public network answers everything with "200" too.
  throw new Error('an answer without a draft')
}
