import {
  type DraftScope,
  type WritingDraft,
  writingEditPolished,
  writingGetDraft,
  writingPolish,
  writingPublish,
  writingRejectPolish,
  writingUpdateDraft,
} from '@/api/drafts'
import { errorText, ToldError } from '@/lib/errorText'
import { fieldsOf, textOf } from '@/lib/shape'
import { forgetLastDraft } from '@/services/writing/lastDraft'
import { isAuthExpired, isRetryable } from '@/services/writing/outbox/outbox'
import type { Desk, EditorState, Preview } from './desk'
import type { Dictation } from './dictation'
import { confirmed, type Effects } from './effects'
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
const DROP_CHANGES = {
  title: '在这里改的字不要了？',
  message: '离开这一页，改过的就没了。草稿里的原话还在。',
  yes: '不要了',
}
const IN_DOUBT = { title: '没等到回话', message: '还不知道发出去没有。联网后再点一次，不会发两遍。' }
const SIGN_IN_AGAIN = {
  title: '没发出去',
  message: '登录过期了。这里的字都留着，登录后再点一次就发。',
  buttons: [{ text: '去登录' }, { text: '先不', style: 'cancel' as const }],
}
const OUT_ALREADY = {
  title: '这篇已经发出去了',
  message:
    '刚才没等到回话，其实发成了。不想留着：点右上角 ☰，进「头像和网名」，在「我发过的」里打开它，「讨论」里有「删掉」。',
}

const readyLine = (title: string, seedKind?: string) =>
  seedKind === 'article'
    ? `按你说的主题写好了，叫《${title || '今天'}》。你看看，没问题就发出去。`
    : `我帮你写成一封信了，叫《${title || '今天'}》。你看看，没问题就寄出去。`

export function createPublishing(desk: Desk, saving: Saving, dictation: Dictation, effects: Effects) {
  const { ask, say, signIn, toPublished } = effects
  /** The draft that was sent to be published, until it is known what became of it. */
  let inDoubt = ''

  function changePreview(part: Partial<Preview>) {
    const { preview } = desk.get()
    if (preview) desk.set({ preview: { ...preview, ...part } })
  }

  /** The preview, while its buttons count. */
  function idlePreview(): Preview | null {
    const { preview, busy } = desk.get()
    return busy || preview?.givingUp ? null : preview
  }

  /** The preview, if the writer may leave it: what they have changed in it goes with it. */
  async function previewToLeave(): Promise<Preview | null> {
    const same = desk.mark()
    if (idlePreview()?.edited && !(await confirmed(ask, DROP_CHANGES))) return null
    return same() ? idlePreview() : null
  }

  /** The phone's copy of the draft has to lose the changes too, or they would come back. */
  function closePreview(told: Partial<EditorState>) {
    desk.set({ preview: null, ...told })
    saving.remember()
  }

  const lacksWords = (scope: DraftScope | null) => scope !== 'book' && isBlank(desk.get().body)

  /** Gives the preview that it opened. */
  async function polishNow(scope: DraftScope | null, same: () => boolean): Promise<Preview | undefined> {
    await dictation.stop()
    if (!same()) return
    const id = await saving.serverId()
    if (!same()) return
    if (lacksWords(scope)) throw new ToldError(SAY_SOMETHING)
    await saving.sendCaptions()
    if (!same()) return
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
    desk.set({ draft: { ...draft, chapters }, preview: null })
    saving.remember()
  }

  /** What an answer about the draft tells of its publishing. Rejects when it tells nothing. */
  async function isOut(answer: Promise<{ draft?: unknown }>, { draft, scope }: Preview): Promise<boolean> {
    try {
      const chapter = draftIn(await answer).chapters?.find(({ idx }) => idx === chapterOf(draft))
      return scope === 'chapter' && isPublished(chapter)
    } catch (error) {
      if (fieldsOf(error).code === 'PUBLISHED') return true
      throw error
    }
  }

  /** Gives the post's id. */
  async function send({ draft, scope, title, body, edited }: Preview, topic: string): Promise<string> {
    if (edited && scope !== 'book') {
      await writingEditPolished(draft.id, { title, body, chapter_idx: chapterOf(draft) ?? undefined })
    }
    if (topic && draft.kind !== 'book') await writingUpdateDraft(draft.id, { topic }).catch(() => {})
    inDoubt = draft.id
    const postId = textOf((await writingPublish(draft.id, scope)).post?.id)
    if (!postId) throw incomplete()
    inDoubt = ''
    return postId
  }

  /** The same, but "" where the answer was lost that named the post. */
  async function bringOut(preview: Preview, topic: string): Promise<string> {
    const look = async () => {
      const out = await isOut(writingGetDraft(preview.draft.id), preview)
      inDoubt = ''
      return out
    }
    // An earlier try may have worked. And without a network this fails before anything has left.
    if (await look()) return ''
    try {
      return await send(preview, topic)
    } catch (error) {
      if (await look().catch(() => false)) return ''
      throw error
    }
  }

  /** For the member who publishes: while the server answers, another one may sign in. */
  function wayToPost({ draft, scope }: Preview, same: () => boolean) {
    const { owner } = desk.sheet()
    return async (postId: string) => {
      if (scope === 'chapter' && same()) lockChapter(draft)
      else await forgetLastDraft(owner, draft.id).catch(() => {})
      if (!same()) return
      desk.set({ preview: null })
      toPublished(postId)
    }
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

    async backToEdit() {
      if (await previewToLeave()) closePreview({ info: '原话都在，接着说或者改。改好了再点「整理并发布」。' })
    },

    async giveUp() {
      const preview = await previewToLeave()
      if (!preview) return
      const same = desk.mark()
      const leadToPost = wayToPost(preview, same)
      changePreview({ givingUp: true })
      saving.saveNow()
      const answer = writingRejectPolish(preview.draft.id, preview.scope)
      const out = await isOut(answer, preview).catch(
        (error) => isRetryable(error) && inDoubt === preview.draft.id && null,
      )
      if (!same()) return
      if (out === null) {
        changePreview({ givingUp: false })
        return void ask(IN_DOUBT)
      }
      if (out) {
        void ask(OUT_ALREADY)
        return leadToPost('')
      }
      const draft = shapeDraft((await answer.catch(() => null))?.draft)
      const { base } = desk.sheet()
      // Text may still be on its way, or have overtaken this answer.
      if (draft && saving.isClean() && (draft.rev ?? base.rev) >= base.rev) saving.applyDraft(draft)
      closePreview({ hint: '这篇先不发了。原话还在，想改就改。' })
    },

    async publish(topic = '') {
      const preview = idlePreview()
      if (!preview) return
      const same = desk.mark()
      const leadToPost = wayToPost(preview, same)
      desk.set({ busy: 'publish' })
      try {
        await leadToPost(await bringOut(preview, topic))
      } catch (error) {
        const failed = inDoubt === preview.draft.id ? IN_DOUBT : { title: '没发出去', message: errorText(error) }
        const told = isAuthExpired(error) ? SIGN_IN_AGAIN : failed
        if (same()) void ask(told).then((pressed) => told === SIGN_IN_AGAIN && pressed === 0 && same() && signIn())
      }
      if (same()) desk.set({ busy: '' })
    },
  }
}
