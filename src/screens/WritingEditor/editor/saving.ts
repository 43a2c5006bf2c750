import { type WritingDraft, writingSetPhotoCaption } from '@/api/drafts'
import { createChain } from '@/lib/chain'
import { ToldError } from '@/lib/errorText'
import { keepLastDraft, openedBefore } from '@/services/writing/lastDraft'
import type { LocalDraft } from '@/services/writing/outbox/outbox'
import { type Desk, type EditorState, type HeldDraft, type HeldPhoto, NO_BASE, type Sheet } from './desk'
import type { Effects } from './effects'
import { chapterOf, incomplete, isBlank, isOccupied, kindOf, shapeDraft, withUnsent } from './rules'

// The way of a draft into the fields, and of the fields' text into the outbox. Captions go straight to the server.

const AUTOSAVE_MS = 1200

/** For all editors: one that has closed may still be sending. */
const captionsInTurn = createChain()

export type Saving = ReturnType<typeof createSaving>

export function createSaving(desk: Desk, { outbox }: Effects) {
  const inTurn = createChain()
  let autosave: ReturnType<typeof setTimeout> | undefined

  /**
   * Keeps the draft as the fields show it, not as the server last sent it: the last save often arrives after
   * the screen has closed, and writing on from an older copy would undo it.
   */
  function remember() {
    const { owner, base } = desk.sheet()
    const { draft, kind, chapter, title, body, lang, photos, preview } = desk.get()
    if (!draft || owner === null || owner !== outbox.currentOwner() || outbox.isDeletedDraft(draft.id)) return
    const named = kind === 'book' ? { book_title: title, current_chapter: chapter } : { title }
    const { rev, known } = base
    const changed = preview?.edited ? { scope: preview.scope, title: preview.title, body: preview.body } : null
    void keepLastDraft(owner, { ...draft, ...named, kind, body, lang, photos, rev, known, changed })
  }

  /** The sheet's key. The first to ask makes the draft, with the text that is there. */
  async function ensureKey(sheet: Sheet): Promise<string> {
    if (sheet.draftKey) return sheet.draftKey
    const { title, body, lang, kind } = desk.stateOf(sheet)
    sheet.creating ??= outbox.createDraft({ title, body, lang, kind, asOwner: sheet.owner })
    sheet.draftKey = await sheet.creating
    return sheet.draftKey
  }

  function save() {
    clearTimeout(autosave)
    const sheet = desk.sheet()
    const { title, body, lang, chapter } = desk.get()
    const isNew = !sheet.draftKey && !sheet.creating
    sheet.dirty = false
    if (sheet.owner === null || (isNew && isBlank(title) && isBlank(body))) return
    const { rev: base_rev, known } = sheet.base
    const text = { title, body, lang, chapter_idx: chapter, base_rev, known, asOwner: sheet.owner }
    const key = ensureKey(sheet)
    sheet.refusal = null
    sheet.handing++
    void inTurn(async () => {
      const draftKey = await key
      // The outbox has the text when this call returns; what it still waits for is the disk.
      if (!isNew) void outbox.saveText({ draftKey, ...text })
      sheet.handing--
    })
    remember()
  }

  /**
   * Gives the server the captions that it lacks. Until it has them they are in the phone's copy of the draft, which
   * may have left the desk by then. Rejects when one is not taken.
   */
  async function sendCaptions() {
    const sheet = desk.sheet()
    const { owner } = sheet
    const { draft, photos } = desk.get()
    if (!draft || owner === null || owner !== outbox.currentOwner() || !photos.some(({ unsent }) => unsent)) return
    remember()
    sheet.captions ??= captionsInTurn(async () => {
      sheet.captions = null
      for (const { id, caption = '', unsent } of desk.stateOf(sheet).photos) {
        if (!unsent) continue
        const { photo } = await writingSetPhotoCaption(draft.id, id, caption)
        if (!photo) throw incomplete()
        const settled = (all: HeldPhoto[] = []) =>
          all.map((one) => (one.id === id && one.caption === caption ? photo : one))
        if (sheet === desk.sheet()) desk.set({ photos: settled(desk.get().photos) })
        const copy = shapeDraft(openedBefore(owner, draft.id))
        if (copy) void keepLastDraft(owner, { ...copy, photos: settled(copy.photos) })
      }
    })
    await sheet.captions
  }

  function saveNow() {
    if (desk.sheet().dirty) save()
    // What was changed in the preview is in no queue.
    else if (desk.get().preview?.edited) remember()
    void sendCaptions().catch(() => {})
  }

  const handedOver = () => inTurn(() => {})

  /** Where a recording or a file goes. What was typed is in the queue before it. */
  async function placeOn(sheet: Sheet) {
    if (sheet === desk.sheet()) saveNow()
    const chapter_idx = desk.stateOf(sheet).chapter
    const [draftKey] = await Promise.all([ensureKey(sheet), handedOver()])
    return { draftKey, chapter_idx, asOwner: sheet.owner }
  }

  /** The queued text that is newer than a draft's own. */
  function queuedFor(draft: WritingDraft) {
    const op = outbox.localSnapshot(draft.id)
    const chapter = op?.type === 'save' ? op.chapter_idx : null
    return draft.kind !== 'book' || chapter === null || chapter === chapterOf(draft) ? op : null
  }

  return {
    remember,
    saveNow,
    sendCaptions,
    handedOver,
    placeOn,

    write(text: Partial<Pick<EditorState, 'title' | 'body'>>) {
      desk.sheet().dirty = true
      desk.set(text)
      clearTimeout(autosave)
      autosave = setTimeout(saveNow, AUTOSAVE_MS)
    },

    setLang(lang: string) {
      desk.set({ lang })
      save()
    },

    /** The server has all that the fields hold. Nobody knows while the token changes: the outbox then shows no ops. */
    isClean(): boolean {
      const { owner, dirty, handing, draftKey } = desk.sheet()
      if (dirty || handing || owner !== outbox.currentOwner()) return false
      return !(draftKey && outbox.hasQueuedSave(draftKey, desk.get().chapter))
    },

    /** The draft's id, once every word of it is on the server. */
    async serverId(): Promise<string> {
      const sheet = desk.sheet()
      for (;;) {
        const { draftKey } = await placeOn(sheet)
        const id = await outbox.flushFor(draftKey)
        if (sheet.refusal) throw new ToldError(sheet.refusal)
        const isAllThere = !sheet.dirty && sheet.draftKey && outbox.resolveId(sheet.draftKey) === id
        if (isAllThere || sheet !== desk.sheet()) return id
      }
    },

    /** Shows a draft of the server's. Text that still waits in the queue is never hidden by it. */
    applyDraft(draft: HeldDraft) {
      const queued = queuedFor(draft)
      const own = { rev: draft.rev ?? 0, body: draft.body ?? '', known: draft.known ?? [] }
      // The queued text keeps the copy that it was typed on as its base: it lacks whatever was dictated since.
      const { base_rev, known } = queued?.type === 'save' ? queued : { base_rev: 0, known: [] }
      const base = queued ? { rev: base_rev ?? 0, body: null, known } : own
      Object.assign(desk.sheet(), { draftKey: draft.id, base, dirty: false, refusal: null })
      desk.set({
        draft,
        kind: kindOf(draft.kind),
        chapter: chapterOf(draft),
        title: queued?.title ?? ((draft.kind === 'book' && draft.book_title) || draft.title || ''),
        body: queued?.body ?? own.body,
        lang: queued?.lang ?? (draft.lang || 'zh'),
        photos: withUnsent(draft.photos, desk.get().photos),
      })
      remember()
    },

    /**
     * Another tab may write on in the same draft. What it has typed waits in the queue that the tabs share, and what is
     * typed here without it would undo it.
     */
    takeQueued() {
      const { draftKey, dirty, handing } = desk.sheet()
      const { chapter, ...now } = desk.get()
      const op = draftKey ? outbox.localSnapshot(draftKey) : null
      if (op?.type !== 'save' || op.chapter_idx !== chapter || dirty || handing || isOccupied(desk.get())) return
      const { title, body, lang, base_rev, known } = op
      if (title === now.title && body === now.body) return
      desk.sheet().base = { rev: base_rev ?? 0, body: null, known }
      desk.set({ title, body, lang })
    },

    /** The draft takes no more words: those that it refused, and those that are written from now on, make a letter. */
    moveOn(draftKey: string) {
      const sheet = desk.sheet()
      const { title, body } = desk.get()
      const queued = sheet.dirty || sheet.handing ? null : outbox.localSnapshot(draftKey)
      Object.assign(sheet, { draftKey, base: NO_BASE })
      desk.set({
        draft: null,
        kind: 'letter',
        chapter: null,
        photos: [],
        title: queued?.title ?? title,
        body: queued?.body ?? body,
      })
    },

    /** Shows a draft that so far exists only in the queue. */
    applyLocal(local: LocalDraft) {
      const { draftKey, kind, title, body, lang } = local
      const known = local.type === 'save' ? local.known : []
      Object.assign(desk.sheet(), { draftKey, base: { ...NO_BASE, known } })
      desk.set({ kind, chapter: kind === 'book' ? 1 : null, title, body, lang })
    },
  }
}
