import {
  type DraftScope,
  type WritingDraft,
  writingEditPolished,
  writingPolish,
  writingPublish,
  writingRejectPolish,
  writingUpdateDraft,
} from '@/api/drafts'
import { errorText, ToldError } from '@/lib/errorText'
import { textOf } from '@/lib/shape'
import { forgetLastDraft } from '@/services/writing/lastDraft'
import type { Desk, Preview } from './desk'
import type { Dictation } from './dictation'
import type { Effects } from './effects'
import {
  chapterOf,
  chaptersIn,
  currentChapter,
  draftIn,
  incomplete,
  isBlank,
  isPublished,
  offlineOr,
  shapeDraft,
} from './rules'
import type { Saving } from './saving'

// From the writer's own words to a post: the server polishes them, the writer looks the result over and sends it.

const BOOK_SCOPES: DraftScope[] = ['chapter', 'book']
const SAY_SOMETHING = '先说点什么，再让豆卷整理。'

const readyLine = (title: string, seedKind?: string) =>
  seedKind === 'article'
    ? `按你说的主题写好了，叫《${title || '今天'}》。你看看，没问题就发出去。`
    : `我帮你写成一封信了，叫《${title || '今天'}》。你看看，没问题就寄出去。`

export function createPublishing(desk: Desk, saving: Saving, dictation: Dictation, effects: Effects) {
  const { ask, say, toPublished } = effects

  function changePreview(part: Partial<Preview>) {
    const { preview } = desk.get()
    if (preview) desk.set({ preview: { ...preview, ...part } })
  }

  /** The preview, while its buttons count. */
  function idlePreview(): Preview | null {
    const { preview, busy } = desk.get()
    return busy || preview?.givingUp ? null : preview
  }

  const lacksWords = (scope: DraftScope | null) => scope !== 'book' && isBlank(desk.get().body)

  /** Gives the preview that it opened. */
  async function polishNow(scope: DraftScope | null, same: () => boolean): Promise<Preview | undefined> {
    await dictation.stop()
    if (!same()) return
    const id = await saving.serverId()
    if (!same()) return
    if (lacksWords(scope)) throw new ToldError(SAY_SOMETHING)
    const reply = await writingPolish(id, scope)
    if (!same()) return
    const draft = draftIn(reply)
    const text = { title: textOf(draft.polished?.title), body: textOf(draft.polished?.body) }
    const preview = { draft, scope, ...text, edited: false, givingUp: false }
    desk.set({ draft, preview })
    return preview
  }

  async function runPolish(scope: DraftScope | null) {
    if (desk.get().busy) return
    // Words that are still being said count.
    if (lacksWords(scope) && !dictation.hasWords()) return desk.set({ hint: SAY_SOMETHING })
    const steps = async (same: () => boolean) => void (await polishNow(scope, same))
    await desk.work('polish', steps, offlineOr('整理要联网。写的都存在手机里了，联网后再点。'))
  }

  /** Notes on the phone that the chapter is out: a book opened without a network must not take words for it. */
  function lockChapter(draft: WritingDraft) {
    const chapters = draft.chapters?.map((one) =>
      one.idx === chapterOf(draft) ? { ...one, status: 'published' } : one,
    )
    desk.set({ draft: { ...draft, chapters } })
    saving.remember()
  }

  async function send({ draft, scope, title, body, edited }: Preview, topic: string, same: () => boolean) {
    const { owner } = desk.sheet()
    if (edited && scope !== 'book') {
      await writingEditPolished(draft.id, { title, body, chapter_idx: chapterOf(draft) ?? undefined })
      if (desk.get().preview?.draft === draft) changePreview({ edited: false })
    }
    if (topic && draft.kind !== 'book') await writingUpdateDraft(draft.id, { topic }).catch(() => {})
    const postId = textOf((await writingPublish(draft.id, scope)).post?.id)
    if (!postId) throw incomplete()
    if (scope === 'chapter' && same()) lockChapter(draft)
    else await forgetLastDraft(owner, draft.id).catch(() => {})
    if (!same()) return
    desk.set({ preview: null })
    toPublished(postId)
  }

  return {
    async polish() {
      const state = desk.get()
      if (state.busy) return
      if (state.kind !== 'book') return runPolish(null)
      const same = desk.mark()
      const thisOne = currentChapter(state)?.title || `第 ${state.chapter} 章`
      const chapters = chaptersIn(state)
      const unpublished = chapters.length ? chapters.filter((chapter) => !isPublished(chapter)).length : 1
      const pressed = await ask({
        title: '这本书怎么发？',
        buttons: [
          { text: `连载这一章（${thisOne}）` },
          { text: `整本发（${unpublished} 章）` },
          { text: '再写写', style: 'cancel' },
        ],
      })
      const scope = BOOK_SCOPES[pressed]
      if (scope && same()) await runPolish(scope)
    },

    /** Makes a letter of something that was said elsewhere, on the empty sheet that lies on the desk. */
    polishSeed(seed: string, seedKind?: string) {
      saving.write({ body: seed })
      saving.saveNow()
      const steps = async (same: () => boolean) => {
        const preview = await polishNow(null, same)
        if (preview && preview.draft.review?.status !== 'rejected') say(readyLine(preview.title, seedKind))
      }
      return desk.work('polish', steps, offlineOr('整理要联网。说的话都存在手机里了，联网后点「整理并发布」。'))
    },

    editPreview: (text: Partial<Pick<Preview, 'title' | 'body'>>) => changePreview({ ...text, edited: true }),

    backToEdit() {
      if (idlePreview()) desk.set({ preview: null, info: '原话都在，接着说或者改。改好了再点「整理并发布」。' })
    },

    async giveUp() {
      const preview = idlePreview()
      if (!preview) return
      const same = desk.mark()
      changePreview({ givingUp: true })
      saving.saveNow()
      const reply = await writingRejectPolish(preview.draft.id, preview.scope).catch(() => null)
      if (!same()) return
      const draft = shapeDraft(reply?.draft)
      const { base } = desk.sheet()
      // Text may still be on its way, or have overtaken this answer.
      if (draft && saving.isClean() && (draft.rev ?? base.rev) >= base.rev) saving.applyDraft(draft)
      desk.set({ preview: null, hint: '这篇先不发了。原话还在，想改就改。' })
    },

    async publish(topic = '') {
      const preview = idlePreview()
      if (!preview) return
      const same = desk.mark()
      desk.set({ busy: 'publish' })
      await send(preview, topic, same).catch((error) => {
        if (same()) void ask({ title: '没发出去', message: errorText(error) })
      })
      if (same()) desk.set({ busy: '' })
    },
  }
}
