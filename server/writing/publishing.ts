import type { Fields } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { Refusal } from '../http'
import type { Member, World } from '../world'
import { type Chapter, chapterAt, type Draft, idxOf, TITLE_LENGTH, titleOf, writable } from './drafts'
import { showPhoto } from './photos'
import { polish, type Review } from './polish'
import { addPost, type Post } from './posts'

// From a draft to a post. The scope is a letter, a book's current chapter, or all of a book that has
// words and is not out yet.

const isWhole = (draft: Draft, scope: unknown) => draft.kind === 'book' && scope === 'book'

const unpublished = (draft: Draft) => draft.chapters.filter(({ post, body }) => !post && body.trim())

/** Refuses a scope that holds nothing. */
export function chaptersIn(draft: Draft, scope: unknown): Chapter[] {
  const chapters = isWhole(draft, scope) ? unpublished(draft) : [writable(draft.current)]
  if (!chapters.some(({ body }) => body.trim())) throw new Refusal(400, '还没有字，先说点什么', 'EMPTY_DRAFT')
  return chapters
}

/** Gives the review of all that was polished; a whole book has one only when a chapter is refused. */
export function polishDraft(draft: Draft, scope: unknown): Review | null {
  const chapters = chaptersIn(draft, scope)
  for (const chapter of chapters) {
    Object.assign(chapter, polish(draft.kind === 'book' ? chapter.title : draft.title, chapter.body, draft.lang))
  }
  if (!isWhole(draft, scope)) return draft.current.review
  const reasons = chapters.flatMap((chapter) =>
    chapter.polished ? [] : [`${titleOf(draft, chapter)}：${chapter.review?.reasons.join('，')}`],
  )
  return reasons.length ? { status: 'rejected', reasons } : null
}

export function editPolished(draft: Draft, { title, body, chapter_idx }: Fields) {
  const { polished } = writable(chapterAt(draft, chapter_idx))
  if (!polished) throw new Refusal(409, '这篇还没整理', 'NOT_POLISHED')
  const edited = {
    title: typeof title === 'string' ? cutText(title.trim(), TITLE_LENGTH) || '无题' : polished.title,
    body: typeof body === 'string' ? body.trim() : polished.body,
  }
  const { review } = polish(edited.title, edited.body, draft.lang)
  if (review.status === 'rejected') throw new Refusal(422, `改成这样发不了：${review.reasons.join('，')}`, 'REJECTED')
  Object.assign(polished, edited)
}

export function giveUpPolish(draft: Draft, scope: unknown) {
  for (const chapter of isWhole(draft, scope) ? draft.chapters : [draft.current]) {
    if (!chapter.post) Object.assign(chapter, { polished: null, review: null })
  }
}

function polishedOf({ polished, review }: Chapter) {
  if (polished) return polished
  throw review ? new Refusal(422, '这篇没法发', 'REJECTED') : new Refusal(409, '先让豆卷整理一下再发', 'NOT_POLISHED')
}

function contentOf(draft: Draft, scope: unknown): Pick<Post, 'title' | 'body' | 'book'> {
  const title = draft.title.trim() || '无题'
  const chapters = chaptersIn(draft, scope)
  if (isWhole(draft, scope)) {
    const texts = chapters.map((chapter) => {
      const polished = polishedOf(chapter)
      return `第 ${idxOf(draft, chapter)} 章　${polished.title}\n\n${polished.body}`
    })
    return { title, body: texts.join('\n\n'), book: { whole: true, title, chapters_count: chapters.length } }
  }
  const polished = polishedOf(draft.current)
  const book = { title, chapter_idx: idxOf(draft, draft.current), chapter_title: polished.title }
  return { ...polished, book: draft.kind === 'book' ? book : null }
}

/** Gives the same post when it is asked again. */
export function publish(world: World, author: Member, draft: Draft, scope: unknown): Post {
  const known = draft.post ?? (isWhole(draft, scope) ? null : draft.current.post)
  if (known) return known
  const photos = draft.photos.map((photo) => showPhoto(world, photo))
  const post = addPost(world, { ...contentOf(draft, scope), author, lang: draft.lang, topic: draft.topic, photos })
  for (const chapter of chaptersIn(draft, scope)) chapter.post = post
  if (draft.kind === 'letter' || isWhole(draft, scope)) draft.post = post
  // The photos went out with this chapter; the next one gets its own.
  else draft.photos = []
  return post
}
