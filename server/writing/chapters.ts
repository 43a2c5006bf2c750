import { listOf, numberOf, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { Refusal } from '../http'
import { chapterAt, type Draft, newChapter, writable } from './drafts'

// A chapter's number is its place in the book, so moving or removing one renumbers the others.

const NAME_LENGTH = 40

const nameOf = (title: unknown) => cutText(textOf(title).trim(), NAME_LENGTH)

export function addChapter(draft: Draft, title: unknown) {
  if (draft.kind !== 'book') throw new Refusal(400, '这是一封信，写成书才能分章', 'NOT_A_BOOK')
  draft.current = newChapter(nameOf(title))
  draft.chapters.push(draft.current)
}

export function openChapter(draft: Draft, idx: unknown) {
  draft.current = chapterAt(draft, idx)
}

export function renameChapter(draft: Draft, idx: unknown, title: unknown) {
  writable(chapterAt(draft, idx)).title = nameOf(title)
}

export function removeChapter(draft: Draft, idx: unknown, baseRev: unknown) {
  const chapter = writable(chapterAt(draft, idx, baseRev))
  const seen = numberOf(baseRev) ?? draft.rev
  if (chapter.additions.some(({ rev }) => rev > seen))
    throw new Refusal(409, '这一章后来又写了字，没有删', 'NEWER_WORDS')
  const at = draft.chapters.indexOf(chapter)
  const neighbour = draft.chapters[at - 1] ?? draft.chapters[at + 1]
  if (!neighbour) throw new Refusal(400, '一本书至少留一章', 'LAST_CHAPTER')
  draft.chapters.splice(at, 1)
  if (draft.current === chapter) draft.current = neighbour
}

export function reorderChapters(draft: Draft, order: unknown) {
  const chapters = [...new Set(listOf(order).map((idx) => chapterAt(draft, idx)))]
  if (chapters.length !== draft.chapters.length) throw new Refusal(400, '章节对不上，重新打开再试', 'BAD_ORDER')
  draft.chapters = chapters
}
