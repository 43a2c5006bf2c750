import { req, segment, sent } from './request'

// Members among themselves: reviews of a meal, the live cameras' chat, reports and blocks.

export interface ReviewPhoto {
  thumb: string
  url?: string
  w?: number
  h?: number
}

export interface Review {
  id: string
  name?: string
  kind?: string
  order_day?: string
  stars?: number
  /** Written after a real order. */
  verified?: boolean
  text?: string
  photos?: ReviewPhoto[]
  featured?: boolean
  reply?: string
  likes?: number
  dishes?: string[]
  created_at?: string
  /** Only in the user's own list: "public", "hidden", or another value while under review. */
  status?: string
}

export interface ReviewAward {
  text: number
  photo: number
  photo3: number
  feature: number
}

export interface ReviewStats {
  orders?: number
  reviews?: number
  avg_stars?: number
  award?: ReviewAward
  value_cents?: number
  breakfast?: boolean
  dishes?: { id: string; name: string; n: number }[]
}

export interface EligibleOrder {
  id: string
  kind?: string
  created_at?: string
  pickup_no?: string
  dishes?: string[]
}

export interface ReviewCreated {
  award?: number
  points?: number
  status?: string
  message?: string
  breakfast?: boolean
}

export interface LiveMessage {
  id: string
  name?: string
  text?: string
  author_id?: string
}

export interface BlockedUser {
  id: string
  name?: string
  blocked_at?: string
}

export type ReportTarget = 'live_message' | 'user' | 'writing_comment' | 'writing_post'

export const reviewStats = () => req<ReviewStats>('/api/reviews/stats', { timeoutMs: 8000 })
export const reviewEligible = () => req<{ orders?: EligibleOrder[] }>('/api/reviews/eligible')
export const reviewMine = () => req<{ items?: Review[] }>('/api/reviews/mine')

/** Takes a photo as base64 text. */
export const reviewUploadPhoto = (image: string) =>
  req<{ id?: string; thumb?: string }>('/api/reviews/photo', { ...sent('POST', { image }), timeoutMs: 60_000 })

export const reviewCreate = (review: { orderId: string; stars: number; text: string; photoIds: string[] }) =>
  req<ReviewCreated>(
    '/api/reviews',
    sent('POST', { order_id: review.orderId, stars: review.stars, text: review.text, photo_ids: review.photoIds }),
  )

export const getLiveCams = () => req<{ cams?: { url: string }[] }>('/api/live/cams')
export const getLiveChat = () => req<{ msgs?: LiveMessage[] }>('/api/live/chat')
export const sendLiveChat = (text: string) => req<{ msg?: LiveMessage }>('/api/live/chat', sent('POST', { text }))

export const reportSocialTarget = (report: {
  targetType: ReportTarget
  targetId: string
  reason: string
  detail?: string
}) =>
  req(
    '/api/moderation/reports',
    sent('POST', {
      target_type: report.targetType,
      target_id: report.targetId,
      reason: report.reason,
      detail: report.detail ?? '',
    }),
  )

const blockOf = (userId: string) => `/api/social/blocks/${segment(userId)}`

export const fetchBlockedUsers = () => req<{ users?: BlockedUser[] }>('/api/social/blocks')
export const blockSocialUser = async (userId: string) => req(blockOf(userId), sent('POST'))
export const unblockSocialUser = async (userId: string) => req(blockOf(userId), { method: 'DELETE' })
