import type { WallReview } from '@/api/reviewWall'

// Where the cards stand. No picture is measured: the server tells their sizes, so nothing moves when they arrive.

export const MARGIN = 14
export const GAP = 10

const TALLEST = 1.5
const TEXT_PART = 110

export const columnWidthFor = (screenWidth: number) => (screenWidth - 2 * MARGIN - GAP) / 2

export function photoHeight({ photos: [photo] }: WallReview, width: number): number {
  if (!photo) return 0
  return photo.w && photo.h ? Math.min(TALLEST * width, (width * photo.h) / photo.w) : width
}

export const estimatedHeight = (review: WallReview, width: number) => photoHeight(review, width) + TEXT_PART

/** A card's column depends only on the cards before it: a further page moves none. */
export function deal(reviews: WallReview[], width: number): [left: WallReview[], right: WallReview[]] {
  const left = { cards: [] as WallReview[], height: 0 }
  const right = { cards: [] as WallReview[], height: 0 }
  for (const review of reviews) {
    const column = left.height <= right.height ? left : right
    column.cards.push(review)
    column.height += estimatedHeight(review, width)
  }
  return [left.cards, right.cards]
}

export interface CardHeight {
  height: number
  /** False while it is an estimate. */
  measured: boolean
}

/** Drawn beyond both edges of the screen, for a quick flick. The head of the page is small beside it. */
const BEYOND = 1000

/** The cards of a column to draw while the screen shows it from `top` to `bottom`; `end` is excluded. */
export function cardsAround(cards: CardHeight[], top: number, bottom: number): { first: number; end: number } {
  let first = 0
  let end = 0
  let y = 0
  let allMeasured = true
  for (const { height, measured } of cards) {
    // After the first screenful new cards come one by one. The shorter column can end screens before the other,
    // and would hold up a frame if it caught up in one go when a further page arrives.
    if (y >= (allMeasured ? bottom + BEYOND : bottom - top)) break
    y += height
    allMeasured &&= measured
    // With an estimate in a card's place, all below it would jump on the way back.
    if (allMeasured && y <= top - BEYOND) first++
    end++
  }
  return { first, end }
}
