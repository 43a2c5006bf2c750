import type { Chapter, WritingDraft } from '@/api/drafts'
import { fmtClock } from '@/lib/clock'
import { errorText, INCOMPLETE, ToldError } from '@/lib/errorText'
import { fieldsOf, isFields, listOf, numberOf, reshaped, textOf } from '@/lib/shape'
import { timeOf } from '@/lib/timeOf'
import { OUTBOX_TEXT } from '@/services/writing/outbox/outbox'
import type { EditorState, HeldDraft, HeldPhoto, Kind } from './desk'

const NOT_KEPT = '还没同步上，手机也没存住。先别关掉岚禾，豆卷会接着试。'

export const isBlank = (text: string): boolean => !/\S/.test(text)

/** The server trims and joins texts in its own way. */
export const sameWords = (one: string, other: string): boolean =>
  one === other || one.replace(/\s+/g, '') === other.replace(/\s+/g, '')

export const kindOf = (kind: unknown): Kind => (kind === 'book' ? 'book' : 'letter')

export const chapterOf = (draft: WritingDraft): number | null =>
  draft.kind === 'book' ? (numberOf(draft.current_chapter) ?? 1) : null

const PHOTO_FIELDS = { id: textOf, url: textOf, caption: textOf }
const CHAPTER_FIELDS = { idx: numberOf, title: textOf, chars: (chars: unknown) => numberOf(chars) ?? 0 }

/** A draft from the server or from the phone's storage; null for anything that is none. */
export function shapeDraft(value: unknown): HeldDraft | null {
  const fields = fieldsOf(value)
  const id = textOf(fields.id)
  if (!id) return null
  return {
    ...reshaped(fields, { lang: textOf }),
    id,
    title: textOf(fields.title),
    book_title: textOf(fields.book_title),
    body: textOf(fields.body),
    rev: numberOf(fields.rev) ?? undefined,
    photos: listOf(fields.photos)
      .map((photo) => reshaped(fieldsOf(photo), PHOTO_FIELDS))
      .filter((photo) => photo.id),
    chapters: listOf(fields.chapters)
      .map((chapter) => reshaped(fieldsOf(chapter), CHAPTER_FIELDS))
      .filter(({ idx }) => idx),
    merged: listOf(fields.merged).map(textOf).filter(Boolean),
    known: listOf(fields.known).map(textOf),
    changed: isFields(fields.changed) ? reshaped(fields.changed, { title: textOf, body: textOf }) : null,
  } as unknown as HeldDraft
}

/** The server's photos, but for those of our `own` whose caption it has yet to take. */
export const withUnsent = (photos: HeldPhoto[] = [], own: HeldPhoto[] = []): HeldPhoto[] =>
  photos.map((photo) => own.find(({ id, unsent }) => unsent && id === photo.id) ?? photo)

/** The sign-in page of a public network answers everything with "200" too. */
export const incomplete = () => new ToldError(INCOMPLETE)

export function draftIn(reply: { draft?: unknown }): WritingDraft {
  const draft = shapeDraft(reply.draft)
  if (!draft) throw incomplete()
  return draft
}

/** The outbox knows that the network is down only when it had something to send; else the request finds out. */
export const isOffline = (error: unknown): boolean =>
  fieldsOf(error).code === 'OFFLINE' || !(error instanceof ToldError)

export const offlineOr = (line: string) => (error: unknown) => (isOffline(error) ? line : errorText(error))

export const chaptersIn = ({ draft }: EditorState): Chapter[] => draft?.chapters ?? []

export const currentChapter = (state: EditorState): Chapter | undefined =>
  chaptersIn(state).find(({ idx }) => idx === state.chapter)

export const isPublished = (chapter?: Chapter): boolean => chapter?.status === 'published'

/** A chapter that has gone out as an instalment takes no more words. */
export const isLocked = (state: EditorState): boolean => isPublished(currentChapter(state))

/** Waiting for a transcription keeps nobody from talking on, nor from leaving the draft. */
export const isOccupied = ({ busy }: EditorState): boolean => busy !== '' && busy !== 'asr'

export const mayTalk = (state: EditorState): boolean => !isOccupied(state) && !isLocked(state)

/** Who has no network for a draft to open, a book's outline or a deletion can still write something else. */
export const mayStartNew = (state: EditorState): boolean =>
  !isOccupied(state) || state.busy === 'open' || state.busy === 'outline' || state.busy === 'delete'

/** Whether words may go into a draft as it would be opened. */
export const takesWords = (draft: HeldDraft): boolean =>
  !draft.outdated && !isPublished(draft.chapters?.find(({ idx }) => idx === chapterOf(draft)))

/** Words typed now would go to another draft or chapter, be missing from what is published, or be deleted. */
export const isFrozen = ({ busy }: EditorState): boolean =>
  busy === 'open' || busy === 'chapter' || busy === 'outline' || busy === 'polish' || busy === 'delete'

export function chapterLine(state: EditorState): string {
  const name = chapterName(currentChapter(state)?.title)
  return `第 ${state.chapter} 章${name && ` · ${name}`}`
}

/** A title that only counts the chapter is no name. */
export function chapterName(title: unknown): string {
  const name = textOf(title).trim()
  return /^第\s*\d+\s*章$/.test(name) ? '' : name
}

function savedAt(...times: (string | null | undefined)[]): string {
  const latest = times.map(textOf).sort().at(-1)
  if (!latest) return ''
  const date = new Date(timeOf(latest))
  return OUTBOX_TEXT.saved(Number.isNaN(date.getTime()) ? '' : fmtClock(date.getHours(), date.getMinutes()))
}

/** Many lines comfort the writer that it all lies on the phone. None may while the phone refuses to keep it. */
export const truthful = (line: string, { outboxView }: EditorState): string =>
  outboxView.unstored && line.includes('存在手机') ? NOT_KEPT : line

/** The line under the paper, and its end that stands out because something waits on the phone. */
export function statusLine({ busy, body, kind, draft, outboxView }: EditorState): { plain: string; strong: string } {
  if (busy === 'open') return { plain: '', strong: '' }
  const { pending, status, unstored, audioWaiting, needConsent, lastSyncedAt } = outboxView
  const onItsWay = unstored || !needConsent ? pending : pending - audioWaiting
  const offline = onItsWay > 0 && status === 'offline'
  const synced = onItsWay ? OUTBOX_TEXT.syncing : savedAt(lastSyncedAt, draft?.updated_at)
  const whole = kind === 'book' && typeof draft?.chars === 'number' && `全书 ${draft.chars} 字`
  const plain = [`${body.length} 字`, whole, !offline && synced]
  const waiting = unstored ? OUTBOX_TEXT.unstored : OUTBOX_TEXT.offline
  const audio = needConsent ? OUTBOX_TEXT.audioHeld : OUTBOX_TEXT.audioWaiting
  const strong = [offline && waiting, audioWaiting > 0 && audio(audioWaiting)]
  return {
    plain: plain.filter(Boolean).join(' · '),
    strong: strong.map((part) => (part ? ` · ${part}` : '')).join(''),
  }
}
