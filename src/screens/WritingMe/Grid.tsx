/*
 * Draws post cards in two columns of unequal height. `splitColumns` deals the cards out, and each
 * `Card` then renders from its own record: a cover picture or a coloured tile, an excerpt, and a
 * foot with a signature and the current buzz. A tap only hands the card's id to `onOpen`; the
 * caller decides where that leads.
 */
import { memo } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { mediaUrl } from '@/api/addresses'
import type { SquareCard } from '@/api/writing'
import { Pressable } from '@/components/basic/Pressable'
import { PAPER } from '@/constants/reading'
import { SQUARE } from '@/constants/squareStyles'
import { colors, radii } from '@/constants/theme'
import { bjMonthDay } from '@/lib/bjDate'
import { authorLine, buzzOf, ratioOf, toneOf } from './lines'
import { splitColumns } from './splitColumns'

interface CardProps {
  card: SquareCard
  /** One's own posts show their day where others' show the author. */
  dated: boolean
  /**
   * Should be the same function from one render to the next, because a new one defeats the `memo`
   * on `Card` and redraws the whole grid.
   */
  onOpen: (id: string) => void
}

/**
 * `each` carries `dated` and `onOpen` unchanged to the cards. An empty list still gives two empty
 * columns, so the destructuring below holds without a check.
 */
export function Grid({ cards, ...each }: Omit<CardProps, 'card'> & { cards: SquareCard[] }) {
  const [left, right] = splitColumns(cards).map((column) =>
    column.map((card) => <Card key={card.id} card={card} {...each} />),
  )
  return (
    <View style={styles.grid}>
      <View style={styles.column}>{left}</View>
      <View style={styles.column}>{right}</View>
    </View>
  )
}

/**
 * `memo` compares props by identity. When the page lengthens its list, the cards already drawn
 * keep their objects and are skipped; a reloaded profile has new card objects, so then they are
 * drawn again.
 */
const Card = memo(function Card({ card, dated, onOpen }: CardProps) {
  // `cover` decides where the title stands: under a picture in at most two lines, or on the tile
  // in at most four. Both places test the same value, so the title appears once.
  const { cover, title, excerpt } = card
  // The style name that comes back is also a key of `styles` below, so a new kind of buzz needs an
  // entry there. Plain counts go without the pill shape.
  const buzz = buzzOf(card)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`看这一篇：${title}`}
      onPress={() => onOpen(card.id)}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      {cover ? (
        <Image
          source={{ uri: mediaUrl(cover.url) ?? undefined }}
          resizeMethod="resize"
          style={[styles.cover, { aspectRatio: ratioOf(cover) }]}
        />
      ) : (
        <View style={[styles.tile, { backgroundColor: toneOf(card) }]}>
          <Text numberOfLines={4} style={styles.tileTitle}>
            {title}
          </Text>
        </View>
      )}
      {card.just_published && <Text style={[styles.pill, styles.badge]}>刚发布</Text>}
      <View style={styles.body}>
        {cover && (
          <Text numberOfLines={2} style={styles.title}>
            {title}
          </Text>
        )}
        <Text numberOfLines={2} style={styles.excerpt}>
          {excerpt}
        </Text>
        <View style={styles.foot}>
          <Text numberOfLines={1} style={[styles.counts, styles.signature]}>
            {dated ? bjMonthDay(card.created_at) : authorLine(card)}
          </Text>
          <Text style={[buzz.style !== 'counts' && styles.pill, styles[buzz.style]]}>{buzz.text}</Text>
        </View>
      </View>
    </Pressable>
  )
})

/**
 * The card's `overflow` clips the cover to the rounded corners, and the pill's does the same for a
 * text background on iOS. The badge ends 28 from the top (8 plus a line of 20), so the tile's top
 * padding of 34 leaves 6 between it and a long title. `pill` comes first in the style arrays, and
 * the others add their colours to it.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', gap: 10 },
  column: { flex: 1, gap: 10 },
  card: { overflow: 'hidden', borderRadius: radii.md, backgroundColor: SQUARE.card },
  pressed: { opacity: 0.85 },
  cover: { width: '100%', backgroundColor: PAPER.deep },
  // The top stays free for the badge.
  tile: { justifyContent: 'flex-end', minHeight: 118, padding: 12, paddingTop: 34 },
  tileTitle: { color: SQUARE.cream, fontSize: 17, lineHeight: 24, fontWeight: '700' },
  pill: { overflow: 'hidden', paddingHorizontal: 7, borderRadius: 10, fontSize: 11, lineHeight: 20 },
  badge: { position: 'absolute', top: 8, left: 8, backgroundColor: colors.gold, color: PAPER.ink, fontWeight: '700' },
  body: { gap: 5, padding: 10 },
  title: { color: PAPER.ink, fontSize: 15, lineHeight: 21, fontWeight: '700' },
  excerpt: { color: PAPER.inkSoft, fontSize: 13, lineHeight: 19 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: 6, marginTop: 2 },
  signature: { flex: 1 },
  counts: { color: PAPER.inkSoft, fontSize: 11, lineHeight: 20 },
  talking: { backgroundColor: SQUARE.pineTint, color: SQUARE.pine, fontWeight: '700' },
  coming: { backgroundColor: PAPER.bg, color: PAPER.inkSoft },
})
