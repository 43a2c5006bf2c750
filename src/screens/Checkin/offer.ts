import { useEffect, useState } from 'react'
import { type ReviewAward, reviewStats } from '@/api/community'
import { fetchDishPhotos, fetchReviews, statsOf } from '@/api/reviewWall'

// What a review earns, and photos that show how little it takes.

export interface Offer extends ReviewAward {
  /** What a point is worth. */
  valueCents: number
  /** null until the figures tell. */
  breakfast: boolean | null
}

export const DEFAULT_OFFER: Offer = { text: 1, photo: 3, photo3: 5, feature: 5, valueCents: 100, breakfast: null }

export const SAMPLE_CAPTIONS = ['拍近一点，看得见料', '连包装一起拍', '咬一口再拍']

async function fetchOffer(): Promise<Offer> {
  const { award, value_cents, breakfast } = statsOf(await reviewStats())
  return { ...DEFAULT_OFFER, ...award, valueCents: value_cents || DEFAULT_OFFER.valueCents, breakfast }
}

/** Three addresses or none: the guests' photos first, then the restaurant's. */
export async function fetchSamples(): Promise<string[]> {
  const wanted = SAMPLE_CAPTIONS.length
  const reviews = await fetchReviews({ limit: 6, photos: 1 }).catch(() => [])
  const thumbs = reviews.map(({ photos }) => photos[0]?.thumb ?? '')
  const found = thumbs.every(Boolean) ? thumbs : []
  if (found.length < wanted) found.push(...(await fetchDishPhotos().catch(() => [])).map(({ image }) => image))
  return found.length < wanted ? [] : found.slice(0, wanted)
}

/** The next visit begins with it, so that its page does not move when the answer comes. */
let lastOffer = DEFAULT_OFFER

/** The samples are null until it is known whether there are any. */
export function useOffer(): { offer: Offer; samples: string[] | null } {
  const [offer, setOffer] = useState(lastOffer)
  const [samples, setSamples] = useState<string[] | null>(null)
  useEffect(() => {
    void fetchOffer()
      .catch(() => ({ ...lastOffer, breakfast: lastOffer.breakfast ?? false }))
      .then((now) => {
        lastOffer = now
        setOffer(now)
      })
    void fetchSamples().then(setSamples)
  }, [])
  return { offer, samples }
}
