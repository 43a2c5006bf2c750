import { useEffect, useState } from 'react'
import { mediaUrl } from '@/api/addresses'
import type { Review, ReviewPhoto } from '@/api/community'
import { encode } from '@/api/request'
import { BASE_URL } from '@/api/server'
import { fieldsOf, isFields, listOf, numberOf } from '@/lib/shape'
import { http } from '@/platform/http'

/** What guests say of a dish: read as anyone may read it, without a sign-in. */
async function fetchReviews(dishId: string): Promise<Review[]> {
  const reply = await http.fetch(`${BASE_URL}/api/reviews?limit=6&dish=${encode(dishId)}`, {})
  if (!reply.ok) return []
  const { items } = fieldsOf(JSON.parse(await reply.text()))
  return listOf(items).filter(isFields) as unknown as Review[]
}

export function useReviews(dishId: string): Review[] {
  const [reviews, setReviews] = useState<Review[]>([])
  useEffect(() => {
    let open = true
    fetchReviews(dishId).then(
      (found) => open && setReviews(found),
      () => {},
    )
    return () => {
      open = false
    }
  }, [dishId])
  return reviews
}

export const starsOf = (stars: unknown): string =>
  '★'.repeat(Math.max(0, Math.min(5, Math.floor(numberOf(stars) ?? 0))))

export const smallPhoto = ({ thumb, url }: ReviewPhoto): string => mediaUrl(thumb || url) ?? ''
export const largePhoto = ({ thumb, url }: ReviewPhoto): string => mediaUrl(url || thumb) ?? ''
