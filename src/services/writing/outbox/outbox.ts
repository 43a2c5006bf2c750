import { AiConsentError, aiConsentLoaded, askAiConsent } from '@/api/consent'
import { writingDeleteDraft } from '@/api/drafts'
import { ApiError } from '@/api/request'
import { fieldsOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { appStates } from '@/platform/appStates'
import type { Unsubscribe } from '@/platform/contract'
import { auth } from '@/services/account/auth'
import { GUEST, type Identity } from '@/services/account/identity'
import { forgetLastDraft } from '../lastDraft'
import { createIntake } from './intake'
import { createKeptQueue } from './keptQueue'
import {
  type CreateOp,
  type DeleteOp,
  hasText,
  isLocalId,
  type LocalDraft,
  type OutboxEvent,
  type OutboxOp,
  ofDraft,
  ownedBy,
  resolveIn,
  type SaveOp,
} from './ops'
import { createSender } from './sender'
import { lacksConsent } from './sendOp'

// Every change to a draft leaves the phone through this queue. It is stored, so it outlasts a dead
// network, a killed app and a sign-out, and it sends one change at a time, in order, for whoever is
// signed in. The editor hands changes in and learns what became of them from the events.

export type { ContentOp, LocalDraft, OutboxEvent, OutboxOp, OutboxResult, OutboxState, SaveOp } from './ops'
export { isLocalId } from './ops'
export { isAuthExpired, isRetryable } from './sendOp'

export const OUTBOX_TEXT = {
  saved: (time: string) => `已存 ${time}`,
  offline: '未联网，已存在手机',
  unstored: '还没存上，先别关掉岚禾',
  syncing: '正在同步',
  audioWaiting: (count: number) => `${count} 段录音等联网转写`,
  audioHeld: (count: number) => `${count} 段录音等你同意 AI 转写`,
}

/** The messages that `flushFor` fails with, by their code. */
export const FLUSH_TEXT = {
  NEED_LOGIN: '登录过期了。写的都存在手机里，重新登录后接着同步',
  OFFLINE: '没联网。写的都存在手机里了，联网后再整理',
  TIMEOUT: '网络太慢，稍后再试',
}

/** How the current owner's ops stand; only `unclaimed` counts those without an owner. */
export interface OutboxSnapshot {
  status: 'saved' | 'syncing' | 'offline'
  pending: number
  /** What waits is in memory only: the phone has refused to store it. */
  unstored: boolean
  needLogin: boolean
  /** The recordings wait for the consent to the AI. */
  needConsent: boolean
  unclaimed: number
  audioWaiting: number
  lastSyncedAt: string | null
}

/** `event` is null for a plain change. */
export type OutboxSubscriber = (snapshot: OutboxSnapshot, event: OutboxEvent | null) => void

const FLUSH_MS = 20_000

const flushError = (code: keyof typeof FLUSH_TEXT) => new ApiError(FLUSH_TEXT[code], code)

export function createOutbox() {
  const subscribers = new Set<OutboxSubscriber>()
  const arrivalListeners = new Set<() => void>()
  const queue = createKeptQueue(notify)
  /** Deletions that the server has not answered yet, by the draft's id. */
  const deletions = new Map<string, Promise<unknown>>()
  const sender = createSender(
    queue,
    notify,
    () => subscribers.size > 0,
    (id) => deletions.get(id),
  )
  const { discard, forget, whenQueued, isDeletedDraft, ...intake } = createIntake(queue, sender, notify)

  const mine = () => ownedBy(queue.state(), sender.owner())
  const opsOf = (key: string) => mine().filter(ofDraft(queue.state(), key))
  const resolveId = (key: string) => resolveIn(queue.state(), key)
  const unclaimedOps = () => queue.state().ops.filter((op) => op.owner === null)
  const localSnapshot = (key: string): CreateOp | SaveOp | null => opsOf(key).filter(hasText).at(-1) ?? null

  function snapshot(): OutboxSnapshot {
    const { status, lastSyncedAt } = queue.state()
    const waiting = mine().filter((op) => op.type !== 'delete')
    return {
      status: !waiting.length ? 'saved' : sender.isSending() ? 'syncing' : status,
      pending: waiting.length,
      unstored: queue.isRefused() && waiting.length > 0,
      needLogin: sender.needsLogin() && waiting.length > 0,
      needConsent: aiConsentLoaded() && waiting.some(lacksConsent),
      unclaimed: unclaimedOps().length,
      audioWaiting: waiting.filter((op) => op.type === 'audio').length,
      lastSyncedAt,
    }
  }

  function notify(event: OutboxEvent | null, hearers = [...subscribers]) {
    if (event?.kind === 'done') for (const listener of arrivalListeners) listener()
    for (const subscriber of hearers) {
      try {
        subscriber(snapshot(), event)
      } catch {
        // One subscriber's fault must not keep the others from knowing.
      }
    }
  }

  const read = () => queue.isRead() || queue.sync()

  async function deleteThere(id: string, key: string): Promise<void> {
    if (!isLocalId(id)) {
      await writingDeleteDraft(id).catch((error) => {
        if (fieldsOf(error).status !== 404) throw error
      })
    }
    await discard(key)
  }

  async function load(): Promise<boolean> {
    await read()
    sender.wake()
    return queue.isRead()
  }

  /** Why the draft will not get any further for now. */
  function obstacle(key: string, owner: string | null): Error | null {
    if (sender.needsLogin() || sender.owner() !== owner) return flushError('NEED_LOGIN')
    if (sender.isSending() || queue.state().status !== 'offline') return null
    return opsOf(key).slice(0, 1).some(lacksConsent) ? new AiConsentError() : flushError('OFFLINE')
  }

  /** Whether the draft can never get an id now: its create was dropped, and no queued text can make it anew. */
  const endsDraft = (op: OutboxOp, key: string) => op.type === 'create' && op.draftKey === key && !localSnapshot(key)

  function sent(key: string, timeoutMs: number): Promise<void> {
    const owner = sender.owner()
    const isThere = () => sender.owner() === owner && !opsOf(key).length && !isLocalId(resolveId(key))
    if (isThere()) return Promise.resolve()
    sender.kick()
    return new Promise((resolve, reject) => {
      const end = (error: unknown) => {
        clearTimeout(timer)
        subscribers.delete(look)
        if (error) reject(error)
        else resolve()
      }
      const look = (_snapshot?: OutboxSnapshot, event?: OutboxEvent | null) => {
        if (isThere()) return end(null)
        if (event?.kind === 'dropped' && endsDraft(event.op, key)) return end(event.error)
        const error = obstacle(key, owner)
        if (error) end(error)
      }
      const timer = setTimeout(() => end(flushError('TIMEOUT')), timeoutMs)
      subscribers.add(look)
      look()
    })
  }

  return {
    ...intake,
    isDeletedDraft,
    /** Also sends what waits. False when the phone did not give the stored queue; the next call reads again. */
    load,
    snapshot,
    resolveId,
    unclaimedOps,
    /**
     * Whether a draft was deleted or is being deleted, or another goes on in its place. An older list or copy may
     * still show it.
     */
    isOver: (id: string): boolean => deletions.has(id) || isDeletedDraft(id) || resolveId(id) !== id,
    /** The draft's newest queued text, of any chapter. */
    localSnapshot,
    kick: sender.kick,
    /** Like `kick`, but only when there may be something to send. */
    wake: sender.wake,
    setOwner: sender.setOwner,
    currentOwner: sender.owner,

    /** The subscriber hears the present state at once. */
    subscribe(subscriber: OutboxSubscriber): Unsubscribe {
      subscribers.add(subscriber)
      notify(null, [subscriber])
      return () => subscribers.delete(subscriber)
    },

    /** For a screen that shows only what has arrived: it is no place to ask about what waits. */
    onArrival(listener: () => void): Unsubscribe {
      arrivalListeners.add(listener)
      return () => arrivalListeners.delete(listener)
    },

    /** Whether typed text of this chapter (null for a letter) has yet to reach the server. */
    hasQueuedSave: (key: string, chapter: number | null): boolean =>
      opsOf(key).some((op) => op.type === 'save' && (op.chapter_idx === null || op.chapter_idx === chapter)),

    pendingLocalDrafts: (): LocalDraft[] =>
      mine().flatMap((op: OutboxOp) =>
        op.type === 'create' && isLocalId(resolveId(op.draftKey)) ? [{ ...op, ...localSnapshot(op.draftKey) }] : [],
      ),

    /** Creates that may have arrived: the server's list can show their drafts under ids that nobody here knows. */
    unansweredCreates: (): CreateOp[] =>
      mine().filter(
        (op): op is CreateOp => op.type === 'create' && isLocalId(resolveId(op.draftKey)) && !sender.isUnsent(op),
      ),

    /** The same for drafts that were deleted since. */
    unansweredDeletions: (): DeleteOp[] =>
      mine().filter((op): op is DeleteOp => op.type === 'delete' && isLocalId(resolveId(op.draftKey))),

    /**
     * Gives the server's id once all of the draft is there. Fails with a code of `FLUSH_TEXT`, with the
     * consent's own error when a recording waits for that, or with the server's refusal to make the draft.
     */
    async flushFor(key: string, timeoutMs = FLUSH_MS): Promise<string> {
      await Promise.all([read(), whenQueued()])
      await sent(key, timeoutMs).catch((error) => {
        if (error instanceof AiConsentError) askAiConsent()
        throw error
      })
      return resolveId(key)
    },

    /**
     * Deletes a draft wherever it is: on the server, in the queue with its files, and as the last draft.
     * Fails, with nothing changed, when the server has it and can't be told. A local draft always goes.
     */
    async deleteDraft(key: string): Promise<void> {
      const owner = sender.owner()
      await read()
      const id = resolveId(key)
      const deletion = deleteThere(id, key)
      deletions.set(id, succeeds(deletion))
      await deletion.finally(() => deletions.delete(id))
      await forgetLastDraft(owner, id).catch(() => {})
    },

    /** Removes what a deleted account has left: ops, files and its last draft. Fails when the phone keeps any. */
    async forgetOwner(owner: string): Promise<void> {
      await Promise.all([forget(owner), forgetLastDraft(owner)])
    },
  }
}

export type Outbox = ReturnType<typeof createOutbox>

/** The outbox follows the sign-in from its first use on, so that no screen finds it with an owner who has left. */
function connected(outbox: Outbox): Outbox {
  const followSession = () => {
    const session = auth.session.getSnapshot()
    outbox.setOwner(session?.userId ?? null, session?.token)
  }
  followSession()
  auth.session.subscribe(followSession)
  return outbox
}

export const outbox = connected(createOutbox())

let started = false

/** Sends what the last run has left, and from now on tries again at every return to the foreground. */
export function startOutbox(): void {
  if (!started) appStates.onChange((state) => state === 'active' && outbox.wake())
  started = true
  outbox.wake()
}

export async function forgetDraftsOf(identity: Identity): Promise<void> {
  if (identity !== GUEST) await outbox.forgetOwner(identity.slice('u:'.length))
}
