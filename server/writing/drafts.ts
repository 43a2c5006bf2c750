import { type Fields, numberOf, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { Refusal } from '../http'
import { keptFor, type Member, type World } from '../world'
import { type Photo, showPhoto } from './photos'
import type { Polished, Review } from './polish'
import type { Post } from './posts'

// Letters and books while they are being written. A letter is a draft with one chapter that nobody sees.

export const TITLE_LENGTH = 60
const TOPIC_LENGTH = 30

export interface Chapter {
  /** Empty until it is named. */
  title: string
  body: string
  /** Transcriptions, imports, and the paragraphs that were typed `by` a device, each with the revision that it made. */
  additions: { rev: number; text: string; by?: string }[]
  polished: Polished | null
  review: Review | null
  /** What it was published as. */
  post: Post | null
}

export interface Draft {
  id: string
  kind: 'letter' | 'book'
  title: string
  lang: string
  topic: string
  rev: number
  updatedAt: number
  lastSpokenAt: number | null
  chapters: Chapter[]
  /** The chapters at each revision, since a device may still have the numbers of an older one. */
  outlines: Map<number, Chapter[]>
  current: Chapter
  photos: Photo[]
  /** Set once the letter or the whole book is published: the draft is then no longer listed. */
  post: Post | null
}

interface Desk {
  /** The one changed last comes first. */
  drafts: Draft[]
  /** The draft of each op that was carried out, by the op's id. */
  ops: Map<string, Draft>
}

export const deskOf = keptFor<Member, Desk>(() => ({ drafts: [], ops: new Map() }))

export const openDraftsOf = (member: Member): Draft[] => deskOf(member).drafts.filter((draft) => !draft.post)

export const newChapter = (title = '', body = ''): Chapter => ({
  title,
  body,
  additions: [],
  polished: null,
  review: null,
  post: null,
})

export const idxOf = (draft: Draft, chapter: Chapter) => draft.chapters.indexOf(chapter) + 1
export const titleOf = (draft: Draft, chapter: Chapter) => chapter.title || `第 ${idxOf(draft, chapter)} 章`

/** The current one when none is named. */
export function chapterAt(draft: Draft, idx: unknown, rev?: unknown): Chapter {
  const outline = draft.outlines.get(numberOf(rev) ?? draft.rev) ?? draft.chapters
  const chapter = idx === undefined || idx === null ? draft.current : outline[(numberOf(idx) ?? 0) - 1]
  if (!chapter || !draft.chapters.includes(chapter)) throw new Refusal(404, '没有这一章', 'NO_CHAPTER')
  return chapter
}

export function writable(chapter: Chapter): Chapter {
  if (chapter.post) throw new Refusal(409, '这一章已经发出去了，改不了', 'CHAPTER_PUBLISHED')
  return chapter
}

export function touch(world: World, member: Member, draft: Draft) {
  const desk = deskOf(member)
  draft.rev++
  draft.outlines.set(draft.rev, [...draft.chapters])
  draft.updatedAt = world.now()
  desk.drafts = [draft, ...desk.drafts.filter((other) => other !== draft)]
}

export function newDraft({ kind, title, body, lang }: Fields, id: string): Draft {
  const first = newChapter('', textOf(body))
  return {
    id,
    kind: kind === 'book' ? 'book' : 'letter',
    title: cutText(textOf(title), TITLE_LENGTH),
    lang: lang === 'en' ? 'en' : 'zh',
    topic: '',
    rev: 0,
    updatedAt: 0,
    lastSpokenAt: null,
    chapters: [first],
    outlines: new Map(),
    current: first,
    photos: [],
    post: null,
  }
}

const joined = (body: string, text: string) => (body.trim() ? `${body.trimEnd()}\n\n${text}` : text)

/** New words drop the polish and the review of the old ones, which must not be published. */
function rewrite(chapter: Chapter, body: string) {
  if (body !== chapter.body) Object.assign(writable(chapter), { body, polished: null, review: null })
}

/** Adds a transcription or an import as the draft's next revision. */
export function append(draft: Draft, chapter: Chapter, text: string) {
  rewrite(chapter, joined(chapter.body, text))
  chapter.additions.push({ rev: draft.rev + 1, text })
}

const stands = (text: string, body: string) => `\n${body}\n`.includes(`\n${text}\n`)

/**
 * Gives the additions that the saved text did not know of yet, and that were therefore put back at its end. What the
 * same `device` has typed is known to it: each of its texts goes on from the last.
 */
function rewriteFrom(device: string, base: number, draft: Draft, chapter: Chapter, body: string): string[] {
  const before = chapter.body
  const merged = chapter.additions
    .filter(({ rev, text, by }) => rev > base && by !== device && !body.includes(text))
    .map(({ text }) => text)
    .sort((one, other) => before.indexOf(one) - before.indexOf(other))
  rewrite(chapter, merged.reduce(joined, body))
  const typed = body.split('\n').filter((text) => text.trim() && !stands(text, before))
  chapter.additions = chapter.additions
    .filter(({ text }) => stands(text, chapter.body))
    .concat(typed.map((text) => ({ rev: draft.rev + 1, text, by: device })))
  return merged
}

/** Gives what others had added since `base_rev`, and what is therefore still there. */
export function save(draft: Draft, fields: Fields, device: string): string[] {
  const { title, body, lang, topic, kind, chapter_idx, base_rev } = fields
  const merged =
    typeof body === 'string'
      ? rewriteFrom(device, numberOf(base_rev) ?? draft.rev, draft, chapterAt(draft, chapter_idx, base_rev), body)
      : []
  if (typeof title === 'string') draft.title = cutText(title, TITLE_LENGTH)
  if (typeof topic === 'string') draft.topic = cutText(topic, TOPIC_LENGTH)
  if (lang === 'zh' || lang === 'en') draft.lang = lang
  if (kind === 'book') draft.kind = kind
  return merged
}

export const charsOf = (draft: Draft) => draft.chapters.reduce((sum, { body }) => sum + body.length, 0)

export function showDraft(world: World, draft: Draft) {
  const { id, kind, title, lang, topic, rev, current } = draft
  const letter = {
    id,
    kind,
    title,
    lang,
    topic,
    rev,
    body: current.body,
    chars: charsOf(draft),
    updated_at: new Date(draft.updatedAt).toISOString(),
    photos: draft.photos.map((photo) => showPhoto(world, photo)),
    polished: current.polished,
    review: current.review,
  }
  if (kind === 'letter') return letter
  const chapters = draft.chapters.map((chapter) => ({
    idx: idxOf(draft, chapter),
    title: titleOf(draft, chapter),
    status: chapter.post ? 'published' : 'draft',
    chars: chapter.body.length,
    polished: chapter.polished,
    review: chapter.review,
  }))
  return { ...letter, book_title: title, current_chapter: idxOf(draft, current), chapters }
}
