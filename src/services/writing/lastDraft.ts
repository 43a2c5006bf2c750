import { fieldsOf, isFields, parseJson } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { storage } from '@/platform/storage'

// The last of the server's drafts that a user had open, kept so that the editor can still show it when
// the list of drafts can't be fetched.

const LAST_DRAFT_KEY = 'lanhe_writing_last_draft_v1'

type UserId = string | number | null | undefined

const isAbsent = (id: UserId): id is null | undefined => id === null || id === undefined || id === ''

/** null without a user: nothing is kept for a guest. */
export const lastDraftKeyOf = (prefix: string, uid: UserId): string | null =>
  isAbsent(uid) ? null : `${prefix}:${uid}`

export const packLastDraft = (uid: string | number, draft: object): string =>
  JSON.stringify({ author: String(uid), draft })

export function unpackLastDraft(text: string | null | undefined, uid: UserId): Record<string, unknown> | null {
  const { author, draft } = fieldsOf(parseJson(text ?? null))
  return !isAbsent(uid) && String(author) === String(uid) && isFields(draft) ? draft : null
}

/** Never rejects: the draft itself is safe on the server and in the outbox. */
export async function keepLastDraft(uid: string, draft: object): Promise<void> {
  const key = lastDraftKeyOf(LAST_DRAFT_KEY, uid)!
  // Better no copy than one from before the words that didn't fit.
  if (!(await succeeds(storage.set(key, packLastDraft(uid, draft))))) await succeeds(storage.remove(key))
}

/** null also when the phone does not answer. */
export const readLastDraft = async (uid: string): Promise<Record<string, unknown> | null> =>
  unpackLastDraft(await storage.get(lastDraftKeyOf(LAST_DRAFT_KEY, uid)!).catch(() => null), uid)

/** Removes a user's last draft; with `draftId` only when it is that one. */
export async function forgetLastDraft(uid: UserId, draftId?: string): Promise<void> {
  const key = lastDraftKeyOf(LAST_DRAFT_KEY, uid)
  if (!key) return
  if (draftId === undefined || String(unpackLastDraft(await storage.get(key), uid)?.id) === draftId) {
    await storage.remove(key)
  }
}

/** Whether a draft that finished loading may still be shown: nothing was typed or opened meanwhile. */
export function shouldApplyLoaded(now: {
  gen: number
  curGen: number
  uid: UserId
  curUid: UserId
  dirty: boolean
  hasKey: boolean
}): boolean {
  if (now.gen !== now.curGen) return false
  const sameUser = isAbsent(now.uid) || isAbsent(now.curUid) || String(now.uid) === String(now.curUid)
  return sameUser && !now.dirty && !now.hasKey
}

/** `previous` is undefined before any user was looked at: the first one seen is no change. */
export const accountChanged = (previous: UserId, current: UserId): boolean =>
  previous !== undefined && String(previous ?? '') !== String(current ?? '')
