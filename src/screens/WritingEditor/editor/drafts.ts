import { type WritingDraft, writingDrafts } from '@/api/drafts'
import { errorText } from '@/lib/errorText'
import { pause } from '@/lib/pause'
import { openedBefore, readLastDraft, shouldApplyLoaded } from '@/services/writing/lastDraft'
import { isRetryable, type LocalDraft } from '@/services/writing/outbox/outbox'
import { chapterCallEnded } from './chapters'
import type { Desk, HeldDraft, Kind } from './desk'
import type { Dictation } from './dictation'
import { confirmed, type Effects } from './effects'
import { incomplete, isOccupied, mayStartNew, sameWords, shapeDraft, takesWords, withUnsent } from './rules'
import type { Saving } from './saving'
import { type StackedEditor, stack } from './stack'

// Which draft lies on the desk: the one to go on with, a new one, or the next after a deletion.

/** What the route asks for. */
export interface Wanted {
  draftId?: string
  kind?: string
  seed?: string
}

const READ_AGAIN_MS = 4000
const NEW_KINDS: Kind[] = ['letter', 'book']
const NEW_HINT = { letter: '新的一篇，说吧。', book: '新的一本书。先起个书名，从第 1 章说起。' }

export function createDrafts(
  desk: Desk,
  saving: Saving,
  dictation: Dictation,
  awaitOutline: () => Promise<void>,
  { outbox, ask }: Effects,
) {
  let loadGen = 0
  let wanted: Wanted = {}

  const me: StackedEditor = {
    sheet: desk.sheet,
    handOver() {
      saving.saveNow()
      return saving.handedOver()
    },
    mustKeep: () => desk.sheet().dirty || Boolean(desk.get().preview?.edited),
    giveUp() {
      wanted = { draftId: desk.sheet().draftKey ?? undefined }
      desk.turn(desk.get().kind)
    },
  }

  /** Takes a draft from the editors below, if one has it. False when it has to stay there. */
  function takeOver(key: string): boolean {
    const isHolder = ({ sheet }: StackedEditor) => {
      const { draftKey } = sheet()
      return draftKey !== null && outbox.resolveId(draftKey) === outbox.resolveId(key)
    }
    const holders = stack.othersThan(me).filter(isHolder)
    if (holders.some((holder) => holder.mustKeep())) return false
    for (const holder of holders) holder.giveUp()
    return true
  }

  const isDraft = (key: string) => (draft: WritingDraft) => draft.id === outbox.resolveId(key)

  /** When the answer to a draft's creation was lost, the phone can recognise it only by the text that it began with. */
  const beganAs =
    ({ title = '', body = '' }: WritingDraft) =>
    (create: Pick<LocalDraft, 'title' | 'body'>) =>
      sameWords(create.title, title) && sameWords(create.body, body)

  const unansweredKeyOf = (draft: WritingDraft) => outbox.unansweredCreates().find(beganAs(draft))?.draftKey

  /** A new draft has no words in other chapters, and no photos. */
  const mayBeNew = ({ chars = 0, body = '', photos = [] }: WritingDraft) => chars <= body.length && !photos.length

  const isOver = (draft: WritingDraft) =>
    outbox.isOver(draft.id) || (mayBeNew(draft) && outbox.unansweredDeletions().some(beganAs(draft)))

  /** The outbox sends while the list is on its way, so what it hears meanwhile may be newer than the list. */
  async function fetchList() {
    const heard: WritingDraft[] = []
    const stop = outbox.subscribe((_snapshot, event) => {
      const draft = event?.kind === 'done' && shapeDraft(event.result.draft)
      if (draft) heard.unshift(draft)
    })
    const newest = (draft: WritingDraft) =>
      heard.find((other) => other.id === draft.id && (other.rev ?? 0) > (draft.rev ?? 0)) ?? draft
    try {
      const { drafts } = await writingDrafts()
      if (!Array.isArray(drafts)) throw incomplete()
      return { list: drafts.flatMap((value) => shapeDraft(value) ?? []), heard, newest, stop }
    } catch (error) {
      return { list: null, error, heard, newest, stop }
    }
  }

  function open(draft: HeldDraft) {
    // What is being said would be refused there, or land in another chapter: it becomes a draft of its own.
    if (dictation.hasWords() && !takesWords(draft)) return
    if (!takeOver(draft.id)) return
    const { changed } = draft
    if (changed) desk.set({ preview: { draft, ...changed, edited: true, givingUp: false } })
    saving.applyDraft(draft)
    void awaitOutline()
  }

  /** Shows a draft as this phone has it, without waiting for a network. */
  function openOwnCopy(key: string, copy: HeldDraft | null) {
    const local = outbox.pendingLocalDrafts().find(({ draftKey }) => draftKey === key)
    if (local) takeOver(key) && saving.applyLocal(local)
    else if (copy && isDraft(key)(copy) && !isOver(copy)) open(copy)
  }

  /** The writer has waited for a draft that is there now, or won't come. */
  const endWait = () => desk.get().busy === 'open' && desk.set({ busy: '' })

  /** Brings what came to the open draft while no editor showed it. */
  function refresh(draft?: WritingDraft) {
    const isNewer = (draft?.rev ?? 0) > desk.sheet().base.rev
    if (draft && isNewer && saving.isClean() && !isOccupied(desk.get())) saving.applyDraft(draft)
  }

  /** Another device may have written on in the draft while nobody looked here. */
  async function catchUp() {
    const { draftKey } = desk.sheet()
    const same = desk.mark()
    if (!draftKey) return
    const { list, newest, stop } = await fetchList()
    stop()
    const draft = list?.find(isDraft(draftKey))
    if (same()) refresh(draft && newest(draft))
  }

  async function load(asked = wanted): Promise<void> {
    wanted = asked
    const { draftId } = asked
    const { owner: uid } = desk.sheet()
    if (uid === null) return
    const gen = ++loadGen
    const isCurrent = () => gen === loadGen && uid === desk.sheet().owner && !desk.isClosed() && stack.isTop(me)
    const mayApply = () => {
      const { owner: curUid, dirty, draftKey, creating, chosen } = desk.sheet()
      const { busy } = desk.get()
      const hasKey = Boolean(draftKey || creating || chosen || (busy && busy !== 'open'))
      // While the token changes the outbox shows no queued text; the new sign-in loads again.
      if (!isCurrent() || outbox.currentOwner() !== uid) return false
      return shouldApplyLoaded({ gen, curGen: loadGen, uid, curUid, dirty, hasKey })
    }

    // What is written before the draft is there becomes another one. Only who is talking already may go on.
    if (draftId && mayApply() && !dictation.hasWords()) desk.set({ busy: 'open' })
    await chapterCallEnded()
    // Waits for the queue: it may hold newer text for a draft, which words typed into the older text would overwrite.
    while (!(await outbox.load())) {
      await pause(READ_AGAIN_MS)
      if (!isCurrent()) return
    }
    // What a guest wrote here belongs to whoever signs in.
    await outbox.claimUnowned()
    const othersHandOver = () => Promise.all(stack.othersThan(me).map((other) => other.handOver()))
    await othersHandOver()
    const lastSeen = draftId && openedBefore(uid, outbox.resolveId(draftId))
    const copy = shapeDraft(lastSeen || (await readLastDraft(uid)))
    if (draftId && mayApply()) openOwnCopy(draftId, copy)
    if (desk.sheet().draftKey) endWait()
    const locals = outbox.pendingLocalDrafts()
    const { list, error, heard, newest, stop } = await fetchList()
    stop()
    if (list && isCurrent()) desk.set({ draftCount: list.length })
    await othersHandOver()
    const { draftKey } = desk.sheet()
    if (draftId && draftKey && isCurrent() && outbox.resolveId(draftKey) === outbox.resolveId(draftId)) {
      const draft = list?.find(isDraft(draftId))
      return refresh(draft && newest(draft))
    }
    if (!mayApply()) return
    if (!list && isRetryable(error) && draftId && !outbox.isDeletedDraft(draftId)) {
      // Someone waits for this very draft, in front of an empty page.
      await pause(READ_AGAIN_MS)
      return mayApply() ? load(asked) : undefined
    }
    endWait()

    const show = (draft?: WritingDraft) => {
      if (!draft || isOver(draft)) return
      const now = newest(draft)
      const isAsLeft = copy?.id === now.id && sameWords(copy.body ?? '', now.body ?? '')
      open({ ...now, photos: withUnsent(now.photos, copy?.photos), changed: isAsLeft ? copy.changed : null })
    }
    const showLocal = ({ draftKey }: LocalDraft) => {
      const waiting = outbox.pendingLocalDrafts().find((local) => local.draftKey === draftKey)
      if (waiting) takeOver(draftKey) && saving.applyLocal(waiting)
      else show(list?.find(isDraft(draftKey)) ?? heard.find(isDraft(draftKey)))
    }

    if (list) {
      if (asked.seed || (asked.kind === 'book' && !draftId)) return
      const draft = draftId ? list.find(isDraft(draftId)) : list.find((one) => !isOver(one))
      // A queued draft comes before the server's: when the answer to its creation was lost, the server's is the same
      // draft without the queued text, and to write on there would undo that text.
      const key = draftId && ((draft && unansweredKeyOf(draft)) ?? draftId)
      const local = locals.filter(({ draftKey }) => !key || draftKey === key).at(-1)
      if (local) showLocal(local)
      else show(draft)
      return
    }
    if (!isRetryable(error)) desk.set({ hint: errorText(error) })
    if (draftId) return
    const local = locals.at(-1)
    if (copy && !outbox.isOver(copy.id)) show(copy)
    else if (local) showLocal(local)
  }

  /** Puts the open draft away with all that was typed and said into it. */
  function startNew(kind: Kind) {
    void dictation.stop()
    saving.saveNow()
    desk.turn(kind).chosen = true
  }

  return {
    load,
    startNew,

    /** This editor is on top now, and someone looks at it. What an editor above has taken over is loaded again. */
    enter() {
      void (stack.enter(me) ? load() : catchUp())
    },
    leave: () => stack.leave(me),

    async askNew() {
      if (!mayStartNew(desk.get())) return
      const same = desk.mark()
      const buttons = [
        { text: '写一封信' },
        { text: '写一本书（分章、可连载）' },
        { text: '再想想', style: 'cancel' } as const,
      ]
      const kind = NEW_KINDS[await ask({ title: '新写一篇', buttons })]
      if (!kind || !same()) return
      startNew(kind)
      desk.set({ hint: NEW_HINT[kind] })
    },

    async removeDraft() {
      if (isOccupied(desk.get())) return
      const same = desk.mark()
      const before = desk.get()
      await dictation.stop()
      const key = desk.sheet().draftKey ?? (await desk.sheet().creating)
      if (!same()) return
      const { kind, ...now } = desk.get()
      if (!key) {
        // The microphone takes a while to stop, and the writer may have typed on.
        if (now.title === before.title && now.body === before.body) saving.write({ title: '', body: '' })
        return
      }
      const title = kind === 'book' ? '删掉这本书稿？' : '删掉这篇草稿？'
      if (!(await confirmed(ask, { title, message: '删了就没了。', yes: '删掉' })) || !same()) return
      const steps = async () => {
        await outbox.deleteDraft(key)
        if (!same()) return
        desk.turn(kind)
        await load()
      }
      await desk.work('delete', steps, errorText)
    },
  }
}
