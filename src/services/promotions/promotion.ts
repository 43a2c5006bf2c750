import type { Promotion } from '@/api/promotions'
import { fieldsOf, isFields, listOf, textOf } from '@/lib/shape'

// How a red packet is read. The record stays as the server sent it, because it travels on in cards and
// claims; so whatever is shown of it goes through one of these.

export type PromoState = 'unclaimed' | 'claimed' | 'used' | 'expired'

const OWNED: unknown[] = ['claimed', 'reserved', 'available', 'unused']

/** The first of these fields that is filled in, as a text. */
export const firstOf = (promo: Promotion | null | undefined, ...fields: string[]): string =>
  fields.map((field) => textOf(promo?.[field] || '')).find(Boolean) ?? ''

/** Names a packet in a list, before and after it is claimed. */
export const promoKey = (promo?: Promotion | null, index = 0): string =>
  firstOf(promo, 'campaign_key', 'campaignId', 'campaign_id', 'id') || `promo-${index}`

export const promoTitle = (promo: Promotion, otherwise = '岚禾红包'): string =>
  firstOf(promo, 'title', 'name') || otherwise

export const promoLine = (promo: Promotion, otherwise: string): string =>
  firstOf(promo, 'description', 'subtitle', 'note') || otherwise

export const promotionItems = (reply: unknown): Promotion[] => listOf(fieldsOf(reply).items).filter(isFields)

// Three readings of a packet's state. They differ on purpose in which flags they believe beside `status`.

/** A card believes none. */
export function stateByStatus({ status }: Promotion): PromoState {
  if (status === 'used' || status === 'expired') return status
  return OWNED.includes(status) ? 'claimed' : 'unclaimed'
}

/** The sheet believes all. */
export function promoState(promo: Promotion): PromoState {
  const told = stateByStatus(promo)
  if (promo.used || told === 'used') return 'used'
  if (promo.expired || told === 'expired') return 'expired'
  return promo.claimed ? 'claimed' : told
}

/** The count of waiting packets believes `claimed`. */
export const isUnclaimedPromotion = (promo: Promotion): boolean =>
  promo.claimed !== true && stateByStatus(promo) === 'unclaimed'
