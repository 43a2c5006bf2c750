/*
 * Turns the fields of profile, card and draft records into the words, colours and ratios that the
 * page draws. The functions are pure and keep no state, so each can be called in any render.
 * Fields may be absent, and defaults here stand in for them.
 */
import type { SquareCard, SquareDraft, SquareProfile } from '@/api/writing'
import { CARD_TONES } from '@/constants/squareStyles'
import { bjMonthDay } from '@/lib/bjDate'
import { countText } from '@/lib/countText'
import { zheOf } from '@/lib/money'
import { cutText } from '@/lib/text'

const DRAFT_TITLE_LENGTH = 20

/** A value in large type, with its label below. */
export type Figure = [value: string, label: string]

/**
 * The order is the order on screen, and `Writer` uses the labels as keys, so they must differ.
 */
export const statsOf = (stats: SquareProfile['stats'] = {}): Figure[] => [
  [countText(stats.posts), '作品'],
  [countText(stats.likes), '获赞'],
  [countText(stats.followers), '粉丝'],
  [countText(stats.following), '关注'],
]

/** Empty while no AI commenter has liked or followed. */
export const aiLine = ({ ai_likes, ai_followers }: SquareProfile['stats'] = {}): string =>
  ai_likes || ai_followers
    ? `另有 AI 网友的赞 ${countText(ai_likes)} · AI 粉丝 ${countText(ai_followers)}（AI，不算真人）`
    : ''

/**
 * A rate of 0 or none at all shows "会员" in place of a discount. The coupon's name loses its first
 * "券" to fit the large type: "满50减10券" becomes "满50减10".
 */
export function benefitsOf({ points, discount_rate, coupon }: NonNullable<SquareProfile['member']>): Figure[] {
  const benefits: Figure[] = [
    [countText(points), '积分 · 下单抵钱'],
    [discount_rate ? `${zheOf(discount_rate)} 折` : '会员', '会员'],
  ]
  if (coupon) benefits.push([(coupon.name ?? '').replace('券', ''), coupon.text ?? ''])
  return benefits
}

/**
 * `||` lets an empty title fall through to the first 20 characters of the excerpt, and an empty
 * excerpt to "无题".
 */
export const draftLines = ({ title, excerpt = '', chars = 0, updated_at }: SquareDraft) => ({
  title: title || cutText(excerpt, DRAFT_TITLE_LENGTH) || '无题',
  note: `${chars} 字 · ${bjMonthDay(updated_at)} · 接着写 ›`,
})

/**
 * The remainder keeps a large tone inside the palette. A negative or fractional one can still miss
 * every index, and then the first colour is taken.
 */
export const toneOf = ({ tone = 0 }: SquareCard): string => CARD_TONES[tone % CARD_TONES.length] ?? CARD_TONES[0]

/**
 * Missing, zero, negative and NaN sides are all replaced, so the ratio below never divides by
 * zero.
 */
const sideOf = (given: number | undefined, otherwise: number) => (given && given > 0 ? given : otherwise)

export const ratioOf = ({ w, h }: NonNullable<SquareCard['cover']>): number => sideOf(w, 4) / sideOf(h, 3)

export const authorLine = ({ author }: SquareCard): string => `${author?.name ?? ''}${author?.ai ? ' · AI' : ''}`

/** What goes on under a post. */
export function buzzOf(card: SquareCard): { style: 'talking' | 'coming' | 'counts'; text: string } {
  // The order decides: comments that have arrived outrank those still expected, so 3 AI comments
  // with `coming` set give "talking". Plain counts are what remains.
  const { ai_comments = 0, coming, human_comments, likes } = card
  if (ai_comments > 0) return { style: 'talking', text: `AI 在聊 ${countText(ai_comments)}` }
  if (coming) return { style: 'coming', text: 'AI 网友赶来中' }
  return { style: 'counts', text: `💬 ${countText(human_comments)} ♡ ${countText(likes)}` }
}
