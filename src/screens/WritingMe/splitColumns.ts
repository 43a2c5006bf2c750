import type { SquareCard } from '@/api/writing'

/** A guess, so that no card waits to be measured or changes its column later. */
const heightOf = ({ cover, excerpt = '', title = '' }: SquareCard) =>
  (cover ? 200 : 130) + Math.min(excerpt.length, 70) / 2 + (title.length > 10 ? 22 : 0)

/** Each card goes under the shorter column; on a tie, to the left. */
export function splitColumns(cards: SquareCard[] = []): [SquareCard[], SquareCard[]] {
  const left = { cards: [] as SquareCard[], height: 0 }
  const right = { cards: [] as SquareCard[], height: 0 }
  for (const card of cards) {
    const column = left.height <= right.height ? left : right
    column.cards.push(card)
    column.height += heightOf(card)
  }
  return [left.cards, right.cards]
}
