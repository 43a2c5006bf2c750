import { fieldsOf, isFields, listOf, numberOf, parseJson, textOf } from '@/lib/shape'
import type { Review, ReviewAward, ReviewPhoto, ReviewStats } from './community'
import { getJson, plainRequest } from './plain'
import { query, segment, sent } from './request'
import { getToken } from './server'

// The public side of the reviews. What the server sends is shaped here, for a member's own reviews too.

export type WallReview = Required<Review>
export type WallStats = Required<Omit<ReviewStats, 'award'>> & { award: ReviewAward | null }

export interface DishPhoto {
  id: string
  name: string
  image: string
}

export const textsOf = (value: unknown): string[] => listOf(value).map(textOf).filter(Boolean)

const countOf = (value: unknown) => Math.max(0, numberOf(value) ?? 0)

const photosOf = (value: unknown): ReviewPhoto[] =>
  listOf(value)
    .filter(isFields)
    .map(({ thumb, url, w, h }) => ({
      thumb: textOf(thumb) || textOf(url),
      url: textOf(url) || textOf(thumb),
      w: countOf(w),
      h: countOf(h),
    }))
    .filter(({ thumb }) => thumb)

export const reviewsOf = (items: unknown): WallReview[] =>
  listOf(items)
    .filter(isFields)
    .map((item) => ({
      id: textOf(item.id),
      name: textOf(item.name),
      kind: textOf(item.kind),
      order_day: textOf(item.order_day),
      stars: countOf(item.stars),
      verified: item.verified === true,
      text: textOf(item.text),
      photos: photosOf(item.photos),
      featured: Boolean(item.featured),
      reply: textOf(item.reply),
      likes: countOf(item.likes),
      dishes: textsOf(item.dishes),
      created_at: textOf(item.created_at),
      status: textOf(item.status),
    }))

export function statsOf(reply: unknown): WallStats {
  const { orders, reviews, avg_stars, award, value_cents, breakfast, dishes } = fieldsOf(reply)
  const { text, photo, photo3, feature } = fieldsOf(award)
  return {
    orders: countOf(orders),
    reviews: countOf(reviews),
    avg_stars: countOf(avg_stars),
    award: isFields(award)
      ? { text: countOf(text), photo: countOf(photo), photo3: countOf(photo3), feature: countOf(feature) }
      : null,
    value_cents: countOf(value_cents),
    breakfast: Boolean(breakfast),
    dishes: listOf(dishes)
      .filter(isFields)
      .map(({ id, name, n }) => ({ id: textOf(id), name: textOf(name), n: countOf(n) }))
      .filter(({ id }) => id),
  }
}

export const fetchWallStats = async () => statsOf(await getJson('/api/reviews/stats'))

/** Newest first. `before` is the `created_at` of the last one that is known. */
export const fetchReviews = async (wanted: { limit: number; dish?: string; before?: string; photos?: 1 }) =>
  reviewsOf((await getJson(`/api/reviews${query(wanted)}`)).items)

/** The restaurant's own photos of what it sells, in the menu's order. */
export const fetchDishPhotos = async (): Promise<DishPhoto[]> =>
  listOf((await getJson('/api/menu')).items)
    .filter(isFields)
    .filter(({ image, price }) => textOf(image) && countOf(price) > 0)
    .map(({ id, name, image }) => ({ id: textOf(id), name: textOf(name), image: textOf(image) }))

/** Gives the new number of likes, if the server tells it. */
export async function likeReview(id: string): Promise<number | null> {
  const reply = await plainRequest(`/api/reviews/${segment(id)}/like`, { method: 'POST' })
  return numberOf(fieldsOf(parseJson(reply)).likes)
}

export async function reportReview(id: string, reason: string): Promise<void> {
  const token = getToken()
  const headers = { 'Content-Type': 'application/json', ...(token && { 'x-token': token }) }
  await plainRequest(`/api/reviews/${segment(id)}/report`, { ...sent('POST', { reason }), headers })
}
