import { memo, useCallback, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { WallReview } from '@/api/reviewWall'
import { type Readable, useStore } from '@/lib/store'
import { Card } from './Card'
import { type CardHeight, cardsAround, deal, estimatedHeight, GAP, MARGIN } from './masonry'

// The framework's virtual list knows rows only, and a wall has none. So each column draws the cards near the
// screen, and keeps the room of all others.

interface Props {
  reviews: WallReview[]
  /** Of one column. */
  width: number
  screenHeight: number
  /** How far the page is scrolled. */
  offset: Readable<number>
  onOpen: (review: WallReview) => void
}

export const Columns = memo(function Columns({ reviews, ...props }: Props) {
  const [left, right] = useMemo(() => deal(reviews, props.width), [reviews, props.width])
  return (
    // Another width makes every measured height wrong.
    <View key={props.width} style={styles.columns}>
      <Column reviews={left} {...props} />
      <Column reviews={right} {...props} />
    </View>
  )
})

const sumOf = (cards: CardHeight[]) => cards.reduce((sum, { height }) => sum + height, 0)

function Column({ reviews, width, screenHeight, offset, onOpen }: Props) {
  const [heights, setHeights] = useState<ReadonlyMap<string, number>>(new Map())
  const onHeight = useCallback((id: string, height: number) => {
    // In a browser a covered screen has no height.
    if (height > 0) setHeights((known) => (known.get(id) === height ? known : new Map(known).set(id, height)))
  }, [])
  const cards = useMemo(
    () =>
      reviews.map((review) => ({
        height: heights.get(review.id) ?? estimatedHeight(review, width),
        measured: heights.has(review.id),
      })),
    [reviews, heights, width],
  )
  const first = useStore(offset, (y) => cardsAround(cards, y, y + screenHeight).first)
  const end = useStore(offset, (y) => cardsAround(cards, y, y + screenHeight).end)

  return (
    <View style={{ width }}>
      <View style={{ height: sumOf(cards.slice(0, first)) }} />
      {reviews.slice(first, end).map((review) => (
        <Slot key={review.id} review={review} width={width} onHeight={onHeight} onOpen={onOpen} />
      ))}
      <View style={{ height: sumOf(cards.slice(end)) }} />
    </View>
  )
}

type SlotProps = Pick<Props, 'width' | 'onOpen'> & { review: WallReview; onHeight(id: string, height: number): void }

const Slot = memo(function Slot({ review, width, onHeight, onOpen }: SlotProps) {
  return (
    <View style={styles.slot} onLayout={({ nativeEvent }) => onHeight(review.id, nativeEvent.layout.height)}>
      <Card review={review} width={width} onPress={() => onOpen(review)} />
    </View>
  )
})

const styles = StyleSheet.create({
  columns: { flexDirection: 'row', gap: GAP, paddingHorizontal: MARGIN },
  slot: { paddingBottom: GAP },
})
