import { createChain } from '@/lib/chain'
import { textOf } from '@/lib/shape'
import { deletedAccounts, identityOf } from '@/services/account/identity'
import type { KeptQueue } from './keptQueue'
import { keepFile, removeFile } from './opFiles'
import {
  type AudioOp,
  adding,
  type ImportOp,
  isLocalId,
  newLocalDraftId,
  newOpId,
  type OutboxOp,
  type OutboxState,
  ofDraft,
  resolveIn,
  sameOp,
  without,
} from './ops'
import type { Sender } from './sender'

// How ops get into the queue, and out of it again unsent. A text is queued before its call returns, so
// the editor always finds it, either here or on the server; the promise waits for the write.

interface Owned {
  /** The current owner when absent, nobody when null. */
  asOwner?: string | number | null
}

interface NewDraft extends Owned {
  title?: string
  body?: string
  lang?: string
  kind?: 'letter' | 'book'
}

interface ForChapter extends Owned {
  draftKey: string
  chapter_idx?: number | null
}

interface NewText extends ForChapter {
  title: string
  body: string
  lang: string
  base_rev?: number | null
  known?: string[]
}

export function createIntake(queue: KeptQueue, sender: Sender, notify: (event: null) => void) {
  const copies = createChain()
  /** Drafts deleted in this run. What a screen still hands in for one must not bring it back. */
  const deletedDrafts = new Set<string>()

  const stamp = (asOwner: Owned['asOwner']) => ({
    owner: asOwner === undefined ? sender.owner() : textOf(asOwner) || null,
    op_id: newOpId(),
    at: Date.now(),
  })

  const isDeletedDraft = (key: string) => {
    const { ops, idMap } = queue.state()
    // From the server's id the map leads on to the letter that another tab has begun in place of a deleted one.
    const idOf = (draft: string) => (isLocalId(draft) && idMap[draft]) || draft
    const takenBack = ops.filter((op) => op.type === 'delete').map(({ draftKey }) => draftKey)
    return [...deletedDrafts, ...takenBack].some((deleted) => idOf(deleted) === idOf(key))
  }
  const isDeleted = ({ draftKey, owner }: OutboxOp) =>
    isDeletedDraft(draftKey) || deletedAccounts.has(identityOf({ id: owner }))

  function commit(change: (state: OutboxState) => OutboxState): Promise<boolean> {
    queue.change(change)
    const written = queue.sync()
    notify(null)
    sender.wake()
    return written
  }

  async function enqueue(op: OutboxOp, replaced?: OutboxOp) {
    if (isDeleted(op)) return
    sender.noteUnsent(op)
    await commit((state) => adding(replaced ? without(state, sameOp(replaced)) : state, op))
  }

  const enqueueWithFile = (op: AudioOp | ImportOp): Promise<string> =>
    copies(async () => {
      const uri = await keepFile(op)
      if (isDeleted(op)) await removeFile(uri)
      else await enqueue({ ...op, uri })
      // The recorder and the picker leave their files in the cache for ever.
      if (uri !== op.uri) await removeFile(op.uri)
      return op.op_id
    })

  return {
    isDeletedDraft,

    /** Gives the new draft's local key. */
    async createDraft({ title = '', body = '', lang = 'zh', kind = 'letter', asOwner }: NewDraft = {}) {
      const draftKey = newLocalDraftId()
      await enqueue({ type: 'create', draftKey, title, body, lang, kind, ...stamp(asOwner) })
      return draftKey
    },

    /**
     * Replaces the save before it, unless that has left the phone. A sent save without an answer is repeated under its
     * own id: else it could still arrive late, and undo the newer text because the server doesn't know its id.
     */
    async saveText({ draftKey, title, body, lang, chapter_idx = null, base_rev = null, known = [], asOwner }: NewText) {
      const op = { type: 'save', draftKey, title, body, lang, chapter_idx, base_rev, known, ...stamp(asOwner) } as const
      const last = queue.state().ops.at(-1)
      const merges =
        last?.type === 'save' &&
        op.owner !== null &&
        last.owner === op.owner &&
        last.draftKey === draftKey &&
        last.chapter_idx === chapter_idx &&
        sender.isUnsent(last)
      await (merges ? enqueue({ ...op, base_rev: base_rev ?? last.base_rev }, last) : enqueue(op))
    },

    /** Gives the op's id. The file is the outbox's from now on, which deletes it. */
    addAudio: ({ draftKey, uri, chapter_idx = null, asOwner }: ForChapter & { uri: string }) =>
      enqueueWithFile({ type: 'audio', draftKey, uri, chapter_idx, ...stamp(asOwner) }),

    /** Gives the op's id. The picker's copy of the file is the outbox's from now on. */
    addImport: ({ draftKey, uri, name, chapter_idx = null, asOwner }: ForChapter & { uri: string; name: string }) =>
      enqueueWithFile({ type: 'import', draftKey, uri, name, chapter_idx, ...stamp(asOwner) }),

    /** Gives every ownerless op to the current owner, and says how many there were. */
    async claimUnowned(): Promise<number> {
      const owner = sender.owner()
      await queue.sync()
      const count = queue.state().ops.filter((op) => op.owner === null).length
      if (owner === null || !count) return 0
      await commit((state) => ({ ...state, ops: state.ops.map((op) => (op.owner === null ? { ...op, owner } : op)) }))
      return count
    },

    /** Resolves when the files handed in so far are in the queue. */
    whenQueued: () => copies(() => {}),

    /** Removes a draft's ops. A create that may be on its way leaves a delete behind. */
    async discard(key: string): Promise<void> {
      const now = queue.state()
      deletedDrafts.add(key).add(resolveIn(now, key))
      const create = now.ops.filter(ofDraft(now, key)).find((op) => op.type === 'create')
      const deletion = create &&
        !sender.isUnsent(create) && { ...create, ...stamp(create.owner), type: 'delete' as const }
      await commit((state) => {
        const rest = without(state, (op) => op.type !== 'delete' && ofDraft(state, key)(op))
        return deletion ? adding(rest, deletion) : rest
      })
    },

    async forget(owner: string): Promise<void> {
      const written = await copies(() => commit((state) => without(state, (op) => op.owner === owner)))
      if (!written) throw new Error('the outbox could not be written')
    },
  }
}
