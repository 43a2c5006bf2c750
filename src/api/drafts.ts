import { query, req, segment, sent } from './request'
import type { WritingPhoto } from './writing'

// What a writer is still working on: texts, chapters, photos, polish and publishing.

export interface Polished {
  title?: string
  body?: string
}

export interface DraftReview {
  status?: 'ok' | 'fixed' | 'rejected'
  reasons?: string[]
}

export interface Chapter {
  /** Counts from 1. */
  idx: number
  title?: string
  status?: string
  chars?: number
  polished?: Polished | null
  review?: DraftReview | null
}

export interface WritingDraft {
  id: string
  kind?: string
  title?: string
  book_title?: string
  body?: string
  lang?: string
  rev?: number
  updated_at?: string
  chars?: number
  topic?: string
  photos?: WritingPhoto[]
  current_chapter?: number
  chapters?: Chapter[]
  polished?: Polished | null
  review?: DraftReview | null
  /** Texts that the server merged into the draft while saving. */
  merged?: string[]
}

export type DraftFields = Record<string, unknown>
export type DraftScope = 'chapter' | 'book'

type DraftReply = { draft?: WritingDraft }

const PATH = '/api/writing/drafts'

const scoped = (scope?: DraftScope | null) => sent('POST', scope ? { scope } : {})
const draftOf = (draftId: string) => `${PATH}/${segment(draftId)}`
const photoOf = (draftId: string, photoId: string) => `${draftOf(draftId)}/photos/${segment(photoId)}`
const chapterOf = (draftId: string, idx: number) => `${draftOf(draftId)}/chapters/${segment(idx)}`

export const writingDrafts = () => req<{ drafts?: WritingDraft[] }>(PATH)
export const writingCreateDraft = (fields: DraftFields = {}) => req<DraftReply>(PATH, sent('POST', fields))
export const writingGetDraft = async (draftId: string) => req<DraftReply>(draftOf(draftId))
export const writingUpdateDraft = async (draftId: string, patch: DraftFields) =>
  req<DraftReply>(draftOf(draftId), sent('PATCH', patch))
export const writingDeleteDraft = async (draftId: string) => req(draftOf(draftId), { method: 'DELETE' })

export const writingEditPolished = async (draftId: string, patch: DraftFields) =>
  req<DraftReply>(`${draftOf(draftId)}/polished`, sent('PATCH', patch))

/** Takes base64 audio; the server writes what it hears into the draft. */
export const writingAppendAudio = async (draftId: string, audio: string, format = 'm4a', extra: DraftFields = {}) =>
  req<DraftReply & { asr?: string; duplicate?: boolean }>(`${draftOf(draftId)}/append-audio`, {
    ...sent('POST', { audio, format, ...extra }),
    timeoutMs: 90_000,
  })

export const writingImportFile = async (
  draftId: string,
  filename: string,
  contentBase64: string,
  extra: DraftFields = {},
) =>
  req<DraftReply & { appended_chars?: number; filename?: string; duplicate?: boolean }>(`${draftOf(draftId)}/import`, {
    ...sent('POST', { filename, contentBase64, ...extra }),
    timeoutMs: 60_000,
  })

/** The photo's base64 text is the body itself. */
export const writingUploadPhoto = async (draftId: string, photo: string, caption = '') =>
  req<DraftReply & { photo?: WritingPhoto }>(`${draftOf(draftId)}/photos${query({ caption })}`, {
    method: 'POST',
    headers: { 'Content-Type': 'text/plain' },
    body: photo,
    timeoutMs: 90_000,
  })

export const writingSetPhotoCaption = async (draftId: string, photoId: string, caption: string) =>
  req<{ photo?: WritingPhoto }>(photoOf(draftId, photoId), sent('PATCH', { caption }))
export const writingDeletePhoto = async (draftId: string, photoId: string) =>
  req<DraftReply>(photoOf(draftId, photoId), { method: 'DELETE' })

/** A whole book takes minutes. */
export const writingPolish = async (draftId: string, scope?: DraftScope | null) =>
  req<DraftReply>(`${draftOf(draftId)}/polish`, { ...scoped(scope), timeoutMs: scope === 'book' ? 300_000 : 90_000 })
export const writingPublish = async (draftId: string, scope?: DraftScope | null) =>
  req<{ post?: { id: string } }>(`${draftOf(draftId)}/publish`, scoped(scope))
export const writingRejectPolish = async (draftId: string, scope?: DraftScope | null) =>
  req<DraftReply>(`${draftOf(draftId)}/reject`, scoped(scope))

export const writingAddChapter = async (draftId: string, title = '') =>
  req<DraftReply>(`${draftOf(draftId)}/chapters`, sent('POST', { title }))
export const writingRenameChapter = async (draftId: string, idx: number, title: string) =>
  req<DraftReply>(chapterOf(draftId, idx), sent('PATCH', { title }))
/** Names the revision that the writer saw: a late removal must take neither newer words nor another chapter. */
export const writingRemoveChapter = async (draftId: string, idx: number, base_rev?: number) =>
  req<DraftReply>(chapterOf(draftId, idx) + query({ base_rev }), { method: 'DELETE' })
export const writingReorderChapters = async (draftId: string, order: number[]) =>
  req<DraftReply>(`${draftOf(draftId)}/chapters/reorder`, sent('POST', { order }))
export const writingSetCurrentChapter = async (draftId: string, idx: number) =>
  req<DraftReply>(`${draftOf(draftId)}/current`, sent('POST', { chapter_idx: idx }))
