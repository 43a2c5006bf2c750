import { createChain } from '@/lib/chain'
import { pollUntil } from '@/lib/pause'
import { fieldsOf, isFields, parseJson } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { storage } from '@/platform/storage'

// The last of the server's drafts that a user had open, kept so that the editor can still show it when
// the list of drafts can't be fetched.

const LAST_DRAFT_KEY = 'lanhe_writing_last_draft_v1'
const REMOVAL = { rounds: 5, pauseMs: 100 }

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

/** One write at a time: a late one would bring back older words, or a draft that was removed. */
const inTurn = createChain()

/** Every draft that was open since the app started, as it last looked, by `copyKey`. */
const copies = new Map<string, Record<string, unknown>>()
const copyKey = (uid: UserId, draftId: unknown) => `${uid}:${draftId}`

/** Changes that the phone has refused to store, by key: the newer draft, or null for a removed one. */
const refused = new Map<string, Record<string, unknown> | null>()

async function read(key: string, uid: UserId) {
  const instead = refused.get(key)
  // After a restart nobody knows that this draft was published or deleted.
  if (instead === null && (await succeeds(storage.remove(key)))) refused.delete(key)
  return instead === undefined ? unpackLastDraft(await storage.get(key), uid) : instead
}

/** Never rejects: the draft itself is safe on the server and in the outbox. */
export function keepLastDraft(uid: string, draft: Record<string, unknown>): Promise<void> {
  copies.set(copyKey(uid, draft.id), draft)
  return inTurn(async () => {
    const key = lastDraftKeyOf(LAST_DRAFT_KEY, uid)!
    refused.set(key, draft)
    if (await succeeds(storage.set(key, packLastDraft(uid, draft)))) refused.delete(key)
    // Better no copy than one from before the words that didn't fit: after a restart it would open, and undo them.
    else await pollUntil(() => succeeds(storage.remove(key)), Boolean, REMOVAL)
  })
}

/** How a draft looked when it was last open, if that was since the app started. */
export const openedBefore = (uid: string, draftId: string) => copies.get(copyKey(uid, draftId))

/** null also when the phone does not answer. */
export const readLastDraft = (uid: string): Promise<Record<string, unknown> | null> =>
  inTurn(() => read(lastDraftKeyOf(LAST_DRAFT_KEY, uid)!, uid)).catch(() => null)

/** Removes a user's last draft; with `draftId` only when it is that one. */
export function forgetLastDraft(uid: UserId, draftId?: string): Promise<void> {
  if (draftId !== undefined) copies.delete(copyKey(uid, draftId))
  else for (const key of copies.keys()) if (key.startsWith(copyKey(uid, ''))) copies.delete(key)
  return inTurn(async () => {
    const key = lastDraftKeyOf(LAST_DRAFT_KEY, uid)
    if (!key) return
    if (draftId !== undefined) {
      // A copy that can't be read may be of the very draft that has to go.
      const last = await read(key, uid).catch(() => ({ id: draftId }))
      if (String(last?.id) !== draftId) return
    }
    refused.set(key, null)
    await storage.remove(key)
    refused.delete(key)
  })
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
