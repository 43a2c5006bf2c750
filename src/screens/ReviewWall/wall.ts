import {
  type DishPhoto,
  fetchDishPhotos,
  fetchReviews,
  fetchWallStats,
  likeReview,
  reportReview,
  type WallReview,
  type WallStats,
} from '@/api/reviewWall'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import { succeeds } from '@/lib/succeeds'

const PAGE = 30
/** With fewer reviews than this the restaurant's own photos fill the wall. */
const THIN_BELOW = 12
const OWN_PHOTOS = 9

type Page = 'first' | 'further'

export interface Viewed {
  review: WallReview
  report: 'none' | 'sending' | 'failed' | 'received'
}

export interface WallState {
  stats: WallStats | null
  /** A dish's id; empty for all. */
  dish: string
  reviews: WallReview[]
  more: boolean
  loading: Page | null
  /** The page that was asked for last did not come. */
  failed: boolean
  ownPhotos: DishPhoto[]
  viewed: Viewed | null
  liked: string[]
}

export type Wall = ReturnType<typeof createWall>

/** One visit to the wall. Nothing rejects. */
export function createWall(firstDish: string) {
  const state = createStore<WallState>({
    stats: null,
    dish: firstDish,
    reviews: [],
    more: false,
    loading: 'first',
    failed: false,
    ownPhotos: [],
    viewed: null,
    liked: [],
  })
  const now = state.getSnapshot
  const set = (part: Partial<WallState>) => state.set({ ...now(), ...part })
  let cursor = ''
  let pagesAsked = 0
  let cardsOpened = 0

  async function loadStats() {
    const stats = await fetchWallStats()
    set({ stats })
    if (stats.reviews < THIN_BELOW) set({ ownPhotos: (await fetchDishPhotos()).slice(0, OWN_PHOTOS) })
  }

  async function loadPage(which: Page) {
    pagesAsked++
    const isLatest = stillSame(() => pagesAsked)
    if (which === 'first') cursor = ''
    set({ loading: which, failed: false })
    const page = await fetchReviews({ limit: PAGE, dish: now().dish, before: cursor }).catch(() => null)
    if (!isLatest()) return
    const shown = which === 'first' ? [] : now().reviews
    if (!page) return set({ reviews: shown, loading: null, failed: true })

    cursor = page.at(-1)?.created_at ?? cursor
    const byId = new Map(shown.map((review) => [review.id, review]))
    for (const review of page) if (!byId.has(review.id)) byId.set(review.id, review)
    set({ reviews: [...byId.values()], more: page.length >= PAGE, loading: null })
  }

  function changeViewed(change: (viewed: Viewed) => Partial<Viewed>) {
    const { viewed } = now()
    if (viewed) set({ viewed: { ...viewed, ...change(viewed) } })
  }

  return {
    getSnapshot: now,
    subscribe: state.subscribe,

    /** Also for another try: figures that failed with the page are asked for again. */
    async load(): Promise<void> {
      await Promise.all([now().stats ?? loadStats().catch(() => {}), loadPage('first')])
    },

    async filter(dish: string): Promise<void> {
      if (dish === now().dish) return
      // A further page would join the new dish's reviews to those of the old one.
      set({ dish, more: false })
      await loadPage('first')
    },

    async loadMore(): Promise<void> {
      if (now().more) await loadPage('further')
    },

    view(review: WallReview | null): void {
      cardsOpened++
      set({ viewed: review && { review, report: 'none' } })
    },

    async like({ id }: WallReview): Promise<void> {
      if (now().liked.includes(id)) return
      set({ liked: [...now().liked, id] })
      const likes = await likeReview(id).catch(() => null)
      if (likes === null) return
      const counted = (review: WallReview) => (review.id === id ? { ...review, likes } : review)
      set({ reviews: now().reviews.map(counted) })
      changeViewed(({ review }) => ({ review: counted(review) }))
    },

    /** Reports the review that is open. */
    async report(reason: string): Promise<void> {
      const { viewed } = now()
      if (!viewed || viewed.report === 'sending') return
      const stillOpen = stillSame(() => cardsOpened)
      changeViewed(() => ({ report: 'sending' }))
      const received = await succeeds(reportReview(viewed.review.id, reason))
      if (stillOpen()) changeViewed(() => ({ report: received ? 'received' : 'failed' }))
    },
  }
}
