/*
 * Fetches the weekly coupon, the red packets and the home promotion, and claims a packet. Replies
 * are handed on from `req` without conversion, so these types are expectations, not checks, and a
 * caller must cope with absent fields.
 */
import { req, segment, sent } from './request'

/** This week's coupon. */
export interface WeeklyCoupon {
  name?: string
  used?: boolean
  claimed?: boolean
  can_use?: boolean
  /** May be used without another paid dish. */
  solo_ok?: boolean
  /**
   * `price_fen` counts fen, hundredths of a yuan, while a menu item's `price` is in yuan.
   */
  benefit?: { product_id?: string; price_fen?: number } | null
}

/** One red packet. Servers of different age name the same things differently. */
export interface Promotion {
  campaign_key?: string
  campaignId?: string
  campaign_id?: string
  id?: string
  title?: string
  name?: string
  description?: string
  subtitle?: string
  note?: string
  expires_text?: string
  expire_text?: string
  valid_until_text?: string
  status?: string
  used?: boolean
  expired?: boolean
  claimed?: boolean
  /**
   * Lets a caller read names not listed above; they come as `unknown` and need a check first.
   */
  [more: string]: unknown
}

export interface HomePromoLine {
  key: string
  icon?: string
  title?: string
  sub?: string
  countdown_to?: string
  countdown_label?: string
}

export interface HomePromo {
  enabled?: boolean
  title?: string
  lines?: HomePromoLine[]
  invite?: { enabled?: boolean; invited?: number; invite_award?: number; invite_yuan?: number } | null
  /** The group-buy. */
  pin?: { ticket?: boolean; cooldown?: boolean; joined?: number; need?: number } | null
  share?: { title?: string; text?: string; url?: string } | null
}

export const getWeeklyCoupon = () => req<WeeklyCoupon>('/api/coupon/weekly')

export const getPromotionInbox = () => req<{ items?: Promotion[] }>('/api/promotions/inbox')

/**
 * The id is encoded as one path segment; an empty one rejects before any request is sent.
 */
export const claimPromotion = async (promotionId: string) =>
  req<{ benefit?: Promotion }>(`/api/promotions/${segment(promotionId)}/claim`, sent('POST'))

export const getHomePromo = () => req<HomePromo>('/api/promo/home', { timeoutMs: 8000 })
