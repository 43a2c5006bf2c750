import {
  type Chapter,
  type WritingDraft,
  writingAddChapter,
  writingGetDraft,
  writingRemoveChapter,
  writingRenameChapter,
  writingReorderChapters,
  writingSetCurrentChapter,
  writingUpdateDraft,
} from '@/api/drafts'
import { errorText } from '@/lib/errorText'
import { pause } from '@/lib/pause'
import { isAuthExpired, isRetryable } from '@/services/writing/outbox/outbox'
import type { Desk } from './desk'
import type { Dictation } from './dictation'
import { confirmed, type Effects } from './effects'
import { chaptersIn, draftIn, isBlank, offlineOr } from './rules'
import type { Saving } from './saving'

// A book's chapters are the server's to arrange: each call waits until all text is there, and shows the answer.

type Call = (id: string) => Promise<{ draft?: WritingDraft }>

const LOOK_AGAIN_MS = 4000
const NO_OUTLINE = '刚才调了章节，还没等到回话。写的都在，联网后就能接着写。'
const NOT_CARRIED_OUT = '刚才那次没调成，章节还是原样。'

const outlineOf = (draft: WritingDraft | null) =>
  JSON.stringify([draft?.kind, draft?.current_chapter, draft?.chapters?.map(({ title, chars }) => [title, chars])])

const fetchDraft = (id: string) => writingGetDraft(id).then(draftIn)

let newestCall: Promise<unknown> = Promise.resolve()

/** Wait for this before asking for drafts: a call outlives its screen, and until it ends they may have old numbers. */
export const chapterCallEnded = () => newestCall.catch(() => {})

export function createChapters(desk: Desk, saving: Saving, dictation: Dictation, { ask }: Effects) {
  function setOutdated(outdated: boolean) {
    const { draft } = desk.get()
    desk.set({ draft: draft && { ...draft, outdated } })
    saving.remember()
  }

  /**
   * Words are saved by their chapter's number: with outdated numbers they would overwrite another chapter.
   * So the book, all of which is on the server, takes no words until the server has shown it again.
   */
  async function awaitOutline() {
    const { draft } = desk.get()
    if (!draft?.outdated) return
    const steps = async (same: () => boolean) => {
      desk.set({ hint: NO_OUTLINE })
      for (; same(); await pause(LOOK_AGAIN_MS)) {
        const now = await fetchDraft(draft.id).catch((error) => {
          if (!isRetryable(error) && !isAuthExpired(error)) throw error
        })
        if (!now || !same()) continue
        saving.applyDraft(now)
        return desk.set({ hint: outlineOf(now) === outlineOf(draft) ? NOT_CARRIED_OUT : '' })
      }
    }
    await desk.work('outline', steps, errorText)
  }

  /** Shows the book as the call has left it, also when only its answer was lost. */
  async function carryOut(call: Call, id: string, same: () => boolean) {
    const before = outlineOf(desk.get().draft)
    try {
      const answer = call(id)
      newestCall = answer
      const draft = draftIn(await answer)
      if (same()) saving.applyDraft(draft)
    } catch (error) {
      const draft = await fetchDraft(id).catch(() => null)
      if (!same()) return
      if (draft) saving.applyDraft(draft)
      else if (!isRetryable(error)) setOutdated(false)
      if (!isRetryable(error) || !draft || outlineOf(draft) === before) throw error
    }
  }

  async function chapterOp(call: Call, { closeDrawer = false, renumbers = false } = {}) {
    if (desk.get().busy) return
    const same = desk.mark()
    const steps = async () => {
      await dictation.stop()
      if (!same()) return
      const id = await saving.serverId()
      // Without a network this request fails before the book is marked as outdated, so it stays open for writing.
      if (renumbers) await fetchDraft(id)
      if (!same()) return
      if (renumbers) setOutdated(true)
      await carryOut(call, id, same)
      if (closeDrawer && same()) desk.set({ drawerOpen: false })
    }
    await desk.work('chapter', steps, offlineOr('分章要联网。这一章写的都存在手机里了。'))
    if (same()) await awaitOutline()
  }

  return {
    awaitOutline,

    showDrawer: (drawerOpen: boolean) => desk.set(drawerOpen ? { drawerOpen, hint: '' } : { drawerOpen }),

    add: () => chapterOp((id) => writingAddChapter(id), { closeDrawer: true }),

    open: (idx: number) => chapterOp((id) => writingSetCurrentChapter(id, idx), { closeDrawer: true }),

    async rename({ idx, title }: Chapter, typed: string) {
      if (!isBlank(typed) && typed.trim() !== title)
        await chapterOp((id) => writingRenameChapter(id, idx, typed.trim()))
    },

    async moveChapter(idx: number, by: -1 | 1) {
      const order = chaptersIn(desk.get()).map((chapter) => chapter.idx)
      const from = order.indexOf(idx)
      const neighbour = order[from + by]
      if (from < 0 || neighbour === undefined) return
      order[from] = neighbour
      order[from + by] = idx
      await chapterOp((id) => writingReorderChapters(id, order), { renumbers: true })
    },

    async remove({ idx, title = '' }: Chapter) {
      const same = desk.mark()
      const question = { title: `删掉「${title}」？`, message: '这一章的字就没了。', yes: '删掉' }
      if (!(await confirmed(ask, question)) || !same()) return
      await chapterOp((id) => writingRemoveChapter(id, idx, desk.get().draft?.rev), { renumbers: true })
    },

    async turnIntoBook() {
      const same = desk.mark()
      const message = '这篇会变成第 1 章，之后可以另起一章，每天接着说。'
      if (!(await confirmed(ask, { title: '写成一本书？', message, yes: '写成书' }, 'default')) || !same()) return
      await chapterOp((id) => writingUpdateDraft(id, { kind: 'book', title: desk.get().title }))
    },
  }
}
