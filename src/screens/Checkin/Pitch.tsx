/*
 * Shows what a review earns in points, an extra breakfast gift and sample photos. The offer and
 * samples come in as props, and nothing here loads or changes them. Both the gift and the samples
 * tell "not known yet" from "there is none": the first is laid out but invisible, the second is
 * left out.
 */
import { Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { abs, RV } from '@/components/reviews/reviewStyles'
import { radii } from '@/constants/theme'
import { Box, Heading, PAGE_MARGIN, TILE_GAP, thirdOf, words } from './Box'
import { valueLine } from './checkinLines'
import { type Offer, SAMPLE_CAPTIONS } from './offer'

/**
 * The first item of each pair is a field of the offer, read for the points; `as const` keeps it a
 * literal type, so that lookup type-checks. The order here is the order on screen.
 */
const TIERS = [
  ['text', '只写字（积分）'],
  ['photo', '带 1–2 张图'],
  ['photo3', '3 张图以上'],
] as const

/**
 * What a review earns, and how its photos may look. What may yet come keeps its room: the orders below must not slip
 * from under a finger.
 */
export function Pitch({ offer, samples }: { offer: Offer; samples: string[] | null }) {
  // For breakfast, false removes the block, another falsy value keeps it invisible, and a truthy
  // one shows it. For samples, null gives an undefined length, which is not 0, so the block keeps
  // its room; an empty list removes it. Hidden blocks are also kept from screen readers.
  return (
    <>
      <Box>
        <View style={styles.row}>
          {TIERS.map(([tier, label]) => (
            <View key={tier} style={styles.tier}>
              <Text style={[styles.points, tier === 'photo3' && styles.best]}>{offer[tier]}</Text>
              <Text style={styles.label}>{label}</Text>
            </View>
          ))}
        </View>
        <Text
          style={styles.label}
        >{`${valueLine(offer.valueCents)}，下单直接抵钱 · 被选为精选再送 ${offer.feature}`}</Text>
      </Box>
      {offer.breakfast !== false && (
        <View aria-hidden={!offer.breakfast} style={[styles.breakfast, !offer.breakfast && styles.unseen]}>
          <Text style={styles.breakfastTitle}>🌅 带图晒单，再送一份霸王早餐</Text>
          <Text style={words.small}>牛奶、拉丝饼为主，外卖送到家 · 早餐上线后发到你账号，一人一份</Text>
        </View>
      )}
      {samples?.length !== 0 && <Samples samples={samples} />}
    </>
  )
}

/**
 * The captions, not the samples, decide how many frames are drawn, so the row is complete before
 * the samples arrive. Pictures and captions are matched by position, and their order must agree.
 */
function Samples({ samples }: { samples: string[] | null }) {
  // These squares stand outside any box, so only the page margin comes off: a window 390 wide
  // leaves 358, and each side is (358 - 16) / 3 = 114.
  const side = thirdOf(useWindowDimensions().width - 2 * PAGE_MARGIN)
  // Fixed frame heights and one-line captions keep the block equally tall with and without
  // pictures.
  return (
    <View aria-hidden={!samples} style={[styles.samples, !samples && styles.unseen]}>
      <Heading title="这样拍就行" aside="随手拍，不用修图" />
      <View style={styles.row}>
        {SAMPLE_CAPTIONS.map((caption, index) => (
          <View key={caption} style={{ width: side }}>
            <View style={[styles.frame, { height: side }]}>
              {samples && <Image source={{ uri: abs(samples[index]) }} resizeMethod="resize" style={styles.photo} />}
            </View>
            <Text numberOfLines={1} style={styles.caption}>
              {caption}
            </Text>
          </View>
        ))}
      </View>
    </View>
  )
}

/**
 * Opacity hides a block but leaves its space, which is what keeps the orders below from moving.
 * The breakfast block's padding of 15 and border of 1 line its text up with that in the boxes.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: TILE_GAP },
  tier: { flex: 1, alignItems: 'center' },
  points: { color: RV.navy, fontSize: 28, lineHeight: 36, fontWeight: '800' },
  best: { color: RV.pine },
  label: { color: RV.mute, fontSize: 12, lineHeight: 18, textAlign: 'center' },
  breakfast: {
    gap: 4,
    paddingHorizontal: 15,
    paddingVertical: 12,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: RV.gold,
    backgroundColor: '#FCF3DF',
  },
  breakfastTitle: { color: RV.pine, fontSize: 15, lineHeight: 22, fontWeight: '800' },
  samples: { gap: 8 },
  unseen: { opacity: 0 },
  frame: { borderRadius: radii.md, backgroundColor: RV.line, overflow: 'hidden' },
  photo: { width: '100%', height: '100%' },
  caption: { marginTop: 4, color: RV.mute, fontSize: 11, lineHeight: 16, textAlign: 'center' },
})
