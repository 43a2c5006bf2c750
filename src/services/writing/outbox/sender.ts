import { AiConsentError, aiAllowed, askAiConsent, subscribeAiConsent } from '@/api/consent'
import type { WritingDraft } from '@/api/drafts'
import { getToken } from '@/api/server'
import { listOf, textOf } from '@/lib/shape'
import { tabs } from '@/platform/tabs'
import { except, withAddition } from '../additions'
import { forgetLastDraft } from '../lastDraft'
import { type KeptQueue, OUTBOX_KEY } from './keptQueue'
import {
  type ContentOp,
  type CreateOp,
  hasFile,
  isContent,
  isLocalId,
  newLocalDraftId,
  newOpId,
  type OutboxEvent,
  type OutboxOp,
  type OutboxResult,
  ofDraft,
  ownedBy,
  resolveIn,
  type SaveOp,
  sameOp,
  without,
} from './ops'
import { isAuthExpired, isClosed, isHeldUp, isRetryable, prepare, sendOp } from './sendOp'

// The one run that takes the owner's ops to the server, and the waiting between two runs.

const FIRST_RETRY_MS = 15_000
const LONGEST_RETRY_MS = 120_000

type Failure = Extract<OutboxEvent, { error: unknown }>

/** How a run ended. `later`: it is worth another try after a while. */
interface Ending {
  event: OutboxEvent | null
  later: boolean
}

export type Sender = ReturnType<typeof createSender>

/**
 * `isWatched`: a screen shows what the outbox does. `deletionOf`: ends when it is known whether a draft that is being
 * deleted is gone.
 */
export function createSender(
  queue: KeptQueue,
  notify: (event: OutboxEvent | null) => void,
  isWatched: () => boolean,
  deletionOf: (id: string) => Promise<unknown> | undefined,
) {
  let session: { owner: string | null; token: string | null } = { owner: null, token: null }
  let sending = false
  /** Something has changed since the run last looked at the queue. */
  let kicked = false
  let needLogin = false
  /** Set while a recording waits for the consent. */
  let consent: { asked: boolean } | null = null
  let retry: ReturnType<typeof setTimeout> | undefined
  let retryMs = FIRST_RETRY_MS
  /** Ids of ops that never left, or met an expired sign-in. An op read from the disk is not here: it may have left. */
  const unsent = new Set<string>()
  /** Local drafts whose create the server refused since the app started. */
  const refused = new Set<string>()

  const mine = () => ownedBy(queue.state(), session.owner)
  const idOf = (op: OutboxOp) => resolveIn(queue.state(), op.draftKey)
  const isQueued = (op: OutboxOp) => queue.state().ops.some(sameOp(op))

  /**
   * A draft whose create was dropped gets another, made of its newest save. With only recordings and
   * files it gets an empty one, once a launch, or they could never go.
   */
  function createAnew({ draftKey, owner, at }: OutboxOp): boolean {
    const ops = queue.state().ops.filter((op) => op.draftKey === draftKey)
    if (ops.some((op) => op.type === 'create' || op.type === 'delete')) return false
    const saves = ops.filter((op): op is SaveOp => op.type === 'save' && op.owner === owner)
    if (!saves.length && refused.has(draftKey)) return false
    const { title = '', body = '', lang = 'zh' } = saves.at(-1) ?? {}
    const kind = ops.some((op) => 'chapter_idx' in op && op.chapter_idx !== null) ? 'book' : 'letter'
    const create: CreateOp = { type: 'create', draftKey, owner, op_id: newOpId(), at, title, body, lang, kind }
    const isReplaced = (op: OutboxOp) => saves.some(sameOp(op))
    queue.change((state) => ({ ...state, ops: [create, ...without(state, isReplaced).ops] }))
    return true
  }

  /**
   * After a save, the server puts back added texts that the save lacks, also those that the writer has corrected. A
   * second save takes them out again. The answer to a repeated save doesn't name them, so that save is sent anew.
   */
  function takeOutAgain(op: SaveOp, { merged, rev }: WritingDraft, isRepeat = false) {
    const added = listOf(merged).map(textOf)
    const unknown = except(added, op.known)
    const isCorrected = isRepeat ? op.known.some((text) => !op.body.includes(text)) : unknown.length < added.length
    if (!isCorrected) return
    const text = { body: unknown.reduce(withAddition, op.body), base_rev: rev ?? null, known: [] }
    const again = { ...op, ...(isRepeat ? null : text), op_id: newOpId() }
    queue.change((state) => ({
      ...state,
      ops: state.ops.flatMap((other) => (sameOp(op)(other) ? [other, again] : [other])),
    }))
  }

  /** When the answer to a publish is lost, the writer goes on in a closed draft. These words become a new letter. */
  async function moveOn(op: ContentOp) {
    const draftKey = newLocalDraftId()
    const closedId = idOf(op)
    queue.change((state) => {
      const isOfDraft = ofDraft(state, op.draftKey)
      const goes = (other: OutboxOp) => isOfDraft(other) && isContent(other) && other.chapter_idx === op.chapter_idx
      const moved = { draftKey, chapter_idx: null, base_rev: null, known: [] }
      const ops = state.ops.map((other) => (goes(other) ? { ...other, ...moved } : other))
      // In a book only this chapter is closed: the rest may still take words.
      const next = op.chapter_idx === null ? { [resolveIn(state, op.draftKey)]: draftKey } : null
      return { ...state, ops, idMap: { ...state.idMap, ...next } }
    })
    createAnew({ ...op, draftKey })
    const event = { kind: 'moved', op, draftKey } as const
    notify(event)
    await queue.sync()
    // An editor that opened this copy offline would let the writer go on in it once more.
    await forgetLastDraft(op.owner, closedId).catch(() => {})
    queue.tellOtherTabs(event)
  }

  /** Takes an op out of the queue. Nobody hears of one whose draft was deleted meanwhile. */
  async function settle(event: Extract<OutboxEvent, { op: OutboxOp }>) {
    const told = event.op.type !== 'delete' && isQueued(event.op)
    queue.change((state) => without(state, sameOp(event.op)))
    notify(told ? event : null)
    await queue.sync()
    if (told) queue.tellOtherTabs(event)
  }

  async function accept(op: OutboxOp, id: string, result: OutboxResult) {
    retryMs = FIRST_RETRY_MS
    const named = isLocalId(id) && result.draft ? { [id]: result.draft.id } : null
    if (op.type === 'save' && result.draft) takeOutAgain(op, result.draft, result.duplicate)
    const lastSyncedAt = new Date().toISOString()
    queue.change((state) => ({ ...state, idMap: { ...state.idMap, ...named }, lastSyncedAt }))
    await settle({ kind: 'done', op, result })
  }

  /** Tries to send an op. Gives the event that keeps it in the queue, or null when the run may go on. */
  async function attempt(op: OutboxOp): Promise<OutboxEvent | null> {
    const began = session
    const id = idOf(op)
    const isFirstTry = unsent.has(op.op_id)
    try {
      const content = await prepare(op, id)
      if (session !== began || !isQueued(op)) return null
      // Nothing may be awaited from here to the request, which takes whatever token it finds.
      if (getToken() !== began.token) throw new Error('the token is not the owner’s')
      unsent.delete(op.op_id)
      await accept(op, id, await sendOp(op, id, content))
      return null
    } catch (error) {
      if (session.owner !== began.owner) return { kind: 'need_login', op, error }
      if (isAuthExpired(error)) {
        if (isFirstTry) unsent.add(op.op_id)
        if (session !== began) return { kind: 'token_changed', op }
        needLogin = true
        return { kind: 'need_login', op, error }
      }
      if (isRetryable(error)) return { kind: 'offline', op, error }
      if (op.type === 'create') refused.add(op.draftKey)
      const isRefusedByDraft = isContent(op) && isClosed(error)
      // A deleted draft takes its words along. They would come back as a new letter.
      if (isRefusedByDraft) await deletionOf(id)
      if (isRefusedByDraft && isQueued(op)) await moveOn(op)
      else await settle({ kind: 'dropped', op, error })
      return null
    }
  }

  function awaitConsent() {
    if (aiAllowed()) return kick()
    if (!consent) {
      consent = { asked: false }
      const stop = subscribeAiConsent(({ state }) => {
        if (state !== 'yes') return
        stop()
        consent = null
        wake()
      })
    }
    // Otherwise someone who has said no would meet the question at every start of the app, and not know why.
    if (consent.asked || !isWatched()) return
    consent.asked = true
    askAiConsent()
  }

  async function run(): Promise<Ending> {
    /**
     * The failures of ops that have to wait, by draft. Later ops of the same draft must not overtake them: only a typed
     * text may go before a recording or a file, whose words are added behind it whenever they come.
     */
    const heldUp = new Map<string, Failure>()
    const mustWait = (op: OutboxOp) => {
      const failure = heldUp.get(idOf(op))
      return failure && !(op.type === 'save' && hasFile(failure.op))
    }
    for (;;) {
      const written = await queue.sync()
      // An op is stored before it leaves, as long as the storage takes it.
      if (written && !queue.isWritten()) continue
      if (kicked) heldUp.clear()
      kicked = false
      const op = mine().find((op) => !mustWait(op))
      if (!queue.isRead()) {
        // Older ops may lie on the disk, and they go first.
        return { event: op ? { kind: 'offline', op, error: new Error('the outbox is unread') } : null, later: true }
      }
      if (!op) {
        const [first] = heldUp.values()
        return first ? { event: first, later: true } : { event: { kind: 'idle' }, later: !written }
      }
      if (isLocalId(idOf(op)) && createAnew(op)) continue
      if (isLocalId(idOf(op)) && op.type === 'delete') {
        // Its create got no answer, so the phone can't name the draft to the server. The letter may come back.
        queue.change((state) => without(state, sameOp(op)))
        continue
      }
      const event = await attempt(op)
      if (!event) continue
      if (event.kind !== 'offline' || !isHeldUp(event.error)) return { event, later: event.kind === 'offline' }
      if (event.error instanceof AiConsentError) awaitConsent()
      heldUp.set(idOf(op), event)
    }
  }

  function end({ event, later }: Ending) {
    sending = false
    const goesOn = kicked
    if (event?.kind === 'idle' && goesOn) return kick()
    const status = event?.kind === 'idle' ? 'saved' : 'offline'
    if (event && event.kind !== 'token_changed' && status !== queue.state().status) {
      queue.change((state) => ({ ...state, status }))
      void queue.sync()
    }
    if (later) {
      retry = setTimeout(kick, retryMs)
      retryMs = Math.min(2 * retryMs, LONGEST_RETRY_MS)
    }
    notify(event)
    if (goesOn) wake()
  }

  function kick(): void {
    kicked = true
    if (sending || needLogin) return
    clearTimeout(retry)
    sending = true
    notify(null)
    // The lock itself is refused in a page that is going away.
    tabs.alone(OUTBOX_KEY, run).then(end, () => {
      kicked = false
      end({ event: null, later: true })
    })
  }

  function wake(): void {
    if (mine().length || (session.owner !== null && !queue.isRead())) kick()
  }

  return {
    kick,
    wake,
    owner: () => session.owner,
    isSending: () => sending,
    needsLogin: () => needLogin,
    noteUnsent: (op: OutboxOp) => void unsent.add(op.op_id),
    isUnsent: (op: OutboxOp) => unsent.has(op.op_id),

    /** The owner's ops are sent with this token and no other. */
    setOwner(userId: string | number | null, token: string | null = null): void {
      const owner = textOf(userId) || null
      if (owner === session.owner && token === session.token) return
      session = { owner, token }
      needLogin = false
      notify(null)
      wake()
    },
  }
}
