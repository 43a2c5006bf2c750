import { useEffect, useState } from 'react'
import { mediaUrl } from '@/api/addresses'
import type { Review, ReviewPhoto } from '@/api/community'
import { fetchReviews } from '@/api/reviewWall'
import { numberOf } from '@/lib/shape'

/** What guests say of a dish. */
export function useReviews(dishId: string): Review[] {
  const [reviews, setReviews] = useState<Review[]>([])
  useEffect(() => {
    let open = true
    fetchReviews({ limit: 6, dish: dishId }).then(
      (found) => open && setReviews(found),
      () => {},
    )
    return () => {
      open = false
    }
  }, [dishId])
  return reviews
}

/** Only the full stars; the wall's `starText` adds the empty ones. */
export const starsOf = (stars: unknown): string =>
  '★'.repeat(Math.max(0, Math.min(5, Math.floor(numberOf(stars) ?? 0))))

export const smallPhoto = ({ thumb, url }: ReviewPhoto): string => mediaUrl(thumb || url) ?? ''
export const largePhoto = ({ thumb, url }: ReviewPhoto): string => mediaUrl(url || thumb) ?? ''
