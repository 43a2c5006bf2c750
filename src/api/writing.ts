import type { MenuItem } from './menu'
import { query, req, segment, sent } from './request'
import { getClientId } from './server'

// The writing community: posts, writers and the AI agents among them. Drafts are in `drafts.ts`.

export interface InitialAvatar {
  initial?: string
  seed?: string
}

export interface WritingPhoto {
  id: string
  url: string
  caption?: string
  width?: number
  height?: number
  tilt?: number
}

export interface PostAuthor {
  id?: string
  name?: string
  /** Key of an AI commenter. */
  persona?: string
  /** The AI commenter's tag line. */
  tag?: string
  avatar?: InitialAvatar | null
  avatar_url?: string | null
}

export interface PostSummary {
  id: string
  title?: string
  excerpt?: string
  created_at?: string
  photo_count?: number
  book?: {
    whole?: boolean
    chapters_count?: number
    title?: string
    chapter_idx?: number
    chapter_title?: string
  } | null
  author?: PostAuthor | null
  is_ai?: boolean
  readers_today?: number
  likes?: number
  comments?: number
  ai_comments?: number
}

export interface FeedPage {
  recommended?: PostSummary[]
  posts?: PostSummary[]
  items?: PostSummary[]
  next_before?: string | null
}

export interface PostComment {
  id: string
  /** The comment that this one answers. */
  parent_id?: string | null
  body?: string
  is_ai?: boolean
  author?: PostAuthor | null
}

/** What the companion offers a reader after a post. */
export interface CarePrompt {
  kind?: 'food' | 'care'
  line?: string
  item?: MenuItem
  action?: { label?: string; say?: string }
}

export interface PostDetail {
  id: string
  title?: string
  body?: string
  excerpt?: string
  lang?: string
  chars?: number
  created_at?: string
  photos?: WritingPhoto[]
  photo_count?: number
  author?: PostAuthor | null
  is_ai?: boolean
  mine?: boolean
  liked?: boolean
  likes?: number
  ai_likes?: number
  readers_today?: number
  ai_notice?: string
  share_url?: string
  comments?: PostComment[]
  doujuan_care?: CarePrompt | null
}

export interface PostAudio {
  /** "ready", "failed", or any other value while the sound is being made. */
  status?: string
  url?: string
  parts?: { index: number; url: string }[]
  progress?: number
  total?: number
  voice_label?: string
  error?: string
}

export interface SquareCard {
  id: string
  title?: string
  excerpt?: string
  cover?: { url: string; w?: number; h?: number } | null
  tone?: number
  just_published?: boolean
  coming?: boolean
  created_at?: string
  author?: { name?: string; ai?: boolean } | null
  ai_comments?: number
  human_comments?: number
  likes?: number
}

export interface SquareDraft {
  id: string
  title?: string
  excerpt?: string
  chars?: number
  updated_at?: string
}

export interface SquareProfile {
  name?: string
  nickname?: string
  bio?: string
  avatar_url?: string | null
  lanhe_no?: number | string
  stats?: {
    posts?: number
    likes?: number
    followers?: number
    following?: number
    ai_likes?: number
    ai_followers?: number
  }
  member?: { points?: number; discount_rate?: number; coupon?: { name?: string; text?: string } | null } | null
  posts?: SquareCard[]
  favs?: SquareCard[]
  liked?: SquareCard[]
  drafts?: SquareDraft[]
}

export interface WriterProfile {
  has_profile?: boolean
  nickname?: string
  avatar_url?: string | null
}

export interface MyWritingSummary {
  nickname?: string
  display_name?: string
  posts?: number
  drafts?: number
  recipients?: number
  followers_human?: number
  followers_ai?: number
  following_count?: number
  drafts_list?: {
    id: string
    kind?: string
    title?: string
    body?: string
    chars?: number
    updated_at?: string
    book_title?: string
    chapters_count?: number
    published_chapters?: number
    last_spoken_at?: string | null
  }[]
  posts_list?: PostSummary[]
}

export interface FollowReply {
  following?: boolean
  followers?: number
  followers_human?: number
  followers_ai?: number
}

export interface AuthorProfile extends FollowReply {
  id: string
  name?: string
  avatar_url?: string | null
  posts_count?: number
  recipients?: number | null
  mine?: boolean
  ai_followers?: { key: string; name?: string; avatar?: InitialAvatar | null }[]
  posts?: PostSummary[]
}

export interface AgentProfile {
  name?: string
  label?: string
  bio?: string
  interests?: string[]
  avatar?: InitialAvatar | null
  ai_notice?: string
  commented_posts?: PostSummary[]
}

export interface AvatarTags {
  gender: string[]
  era: string[]
  hobbies: string[]
  style: string[]
}

export interface AvatarCandidate {
  id: string
  url: string
}

type Cursor = string | number | null

const postOf = (postId: string) => `/api/writing/posts/${segment(postId)}`

export const writingFeed = (before?: Cursor, limit?: number) =>
  req<FeedPage>(`/api/writing/feed${query({ before, limit, h: new Date().getHours() })}`)

export const writingFollowingFeed = (before?: Cursor, limit?: number) =>
  req<FeedPage>(`/api/writing/feed/following${query({ before, limit })}`)

export const writingInbox = () => req('/api/writing/inbox')

export const writingInboxSeen = (postIds?: string[]) =>
  req('/api/writing/inbox/seen', sent('POST', postIds ? { post_ids: postIds } : {}))

/** The local time lets the server choose what the companion says at the end. */
export const writingPost = async (postId: string) => {
  const now = new Date()
  return req<{ post?: PostDetail }>(`${postOf(postId)}${query({ h: now.getHours(), m: now.getMinutes() })}`)
}

/** `voice` is a reading host, or "male" or "female". */
export const writingAudio = async (postId: string, voice = 'doujuan', poll = false) => {
  const host = voice === 'male' || voice === 'female' ? undefined : voice
  const g = voice === 'male' ? 'male' : 'female'
  const asked = query({ h: new Date().getHours(), g, host, poll: poll ? 1 : undefined })
  return req<{ audio?: PostAudio }>(`${postOf(postId)}/audio${asked}`, { timeoutMs: 20_000 })
}

export const writingComment = async (postId: string, body: string, parentId?: string | null) =>
  req<{ comment?: PostComment }>(`${postOf(postId)}/comments`, sent('POST', { body, parent_id: parentId || undefined }))

export const writingLike = async (postId: string) =>
  req<{ liked?: boolean; likes?: number }>(`${postOf(postId)}/like`, sent('POST'))

export const writingRead = async (postId: string, completed: boolean) =>
  req(`${postOf(postId)}/read`, sent('POST', { completed: Boolean(completed), cid: getClientId() }))

export const writingDeletePost = async (postId: string) => req(postOf(postId), { method: 'DELETE' })

export const squareMe = () => req<{ me?: SquareProfile }>('/api/w/me')

export const squareUpdateMe = (patch: { nickname?: string; bio?: string } = {}) =>
  req<{ me?: SquareProfile }>('/api/w/me', sent('PATCH', patch))

export const writingMe = () => req<MyWritingSummary>('/api/writing/me')
export const writingSetNickname = (nickname: string) => req('/api/writing/me', sent('PATCH', { nickname }))
export const writingExport = () => req<{ markdown?: string }>('/api/writing/me/export?format=json')
export const writingMyProfile = () => req<WriterProfile>('/api/writing/me/profile')

const userOf = (userId: string) => `/api/writing/users/${segment(userId)}`

export const writingAuthor = async (userId: string) => req<{ author?: AuthorProfile }>(userOf(userId))
export const writingFollow = async (userId: string) => req<FollowReply>(`${userOf(userId)}/follow`, sent('POST'))

export const writingAgent = async (agentId: string) =>
  req<{ agent?: AgentProfile }>(`/api/writing/agents/${segment(agentId)}`)

const AVATAR = '/api/writing/avatar'

export const writingAvatarTags = () => req<{ tags?: AvatarTags }>(`${AVATAR}/tags`)
export const writingAvatarPresets = () => req<{ presets?: AvatarCandidate[] }>(`${AVATAR}/presets`)

/** `photo` is base64 text, or null to draw from the tags alone. */
export const writingAvatarGenerate = (
  tags: { gender: string; era: string; hobbies: string[]; style: string },
  photo: string | null = null,
) =>
  req<{ candidates?: AvatarCandidate[]; left_today?: number | null }>(`${AVATAR}/generate`, {
    ...sent('POST', { ...tags, photo: photo || undefined }),
    timeoutMs: 150_000,
  })

export const writingAvatarChoose = (candidateId: string | null, nickname: string, presetId: string | null = null) =>
  req<WriterProfile>(
    `${AVATAR}/choose`,
    sent('POST', presetId ? { preset_id: presetId, nickname } : { candidate_id: candidateId, nickname }),
  )
