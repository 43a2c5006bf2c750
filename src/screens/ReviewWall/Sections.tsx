import { memo, useRef } from 'react'
import { Image, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import type { DishPhoto, WallStats } from '@/api/reviewWall'
import { Pressable } from '@/components/basic/Pressable'
import { ReviewButton } from '@/components/reviews/ReviewButton'
import { abs, RV } from '@/components/reviews/reviewStyles'
import { radii } from '@/constants/theme'
import { MARGIN } from './masonry'
import { chipsOf, figuresOf } from './wallLines'

const TILE_GAP = 8

export const Hero = memo(function Hero({ stats }: { stats: WallStats | null }) {
  return (
    <View style={styles.hero}>
      <Text accessibilityRole="header" style={styles.title}>
        吃过的人说
      </Text>
      <View style={styles.rule} />
      <Text style={styles.line}>{'每一条都来自真下单、真吃过的客人\n照片是他们自己拍的，我们一张没修'}</Text>
      <View style={styles.figures}>
        {figuresOf(stats).map(({ label, value }) => (
          <View key={label} style={styles.figure}>
            <Text style={styles.value}>{value}</Text>
            <Text style={styles.label}>{label}</Text>
          </View>
        ))}
      </View>
    </View>
  )
})

interface ChipsProps {
  stats: WallStats | null
  dish: string
  onDish: (id: string) => void
}

/** The row is there before its chips: the cards below must not move when the figures come late. */
export const Chips = memo(function Chips({ stats, dish, onDish }: ChipsProps) {
  const row = useRef<ScrollView>(null)
  /** The dish that the wall was opened with may stand far out of sight. */
  const openedWith = useRef(dish)
  const reveal = (x: number) => {
    openedWith.current = ''
    row.current?.scrollTo({ x: Math.max(0, x - 4 * MARGIN), animated: false })
  }
  return (
    <ScrollView ref={row} horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.chips}>
      {chipsOf(stats).map(({ id, label }) => (
        <Pressable
          key={id}
          accessibilityRole="tab"
          aria-selected={id === dish}
          hitSlop={4}
          onLayout={({ nativeEvent }) => id && id === openedWith.current && reveal(nativeEvent.layout.x)}
          onPress={() => onDish(id)}
          style={[styles.chip, id === dish && styles.chosen]}
        >
          <Text style={[styles.chipText, id === dish && styles.chosenText]}>{label}</Text>
        </Pressable>
      ))}
    </ScrollView>
  )
})

export function Invitation({ onPress }: { onPress: () => void }) {
  return (
    <View style={styles.notice}>
      <Text style={styles.heading}>第一批晒图的人，等你来</Text>
      <Text style={styles.line}>吃完拍一张，写两句真话，送积分，下单直接抵钱</Text>
      <ReviewButton label="我吃过，我来第一个晒" onPress={onPress} style={styles.action} />
    </View>
  )
}

export function NotLoaded({ onRetry }: { onRetry: () => void }) {
  return (
    <View style={styles.notice}>
      <Text accessibilityRole="alert" style={styles.heading}>
        晒单没加载出来
      </Text>
      <ReviewButton quiet label="再试一次" onPress={onRetry} style={styles.action} />
    </View>
  )
}

export function OwnPhotos({ photos, onPress }: { photos: DishPhoto[]; onPress: () => void }) {
  // Rounded down: three that are a hair too wide would wrap into two.
  const side = Math.floor((useWindowDimensions().width - 2 * MARGIN - 2 * TILE_GAP) / 3)
  return (
    <View style={styles.own}>
      <Text accessibilityRole="header" style={styles.heading}>
        岚禾实拍
      </Text>
      <Text style={styles.label}>店里现做的样子 · 我们自己拍的</Text>
      <View style={styles.tiles}>
        {photos.map(({ id, name, image }) => (
          <Pressable key={id} accessibilityRole="button" accessibilityLabel={name} onPress={onPress}>
            <Image
              source={{ uri: abs(image) }}
              resizeMethod="resize"
              style={[styles.tile, { width: side, height: side }]}
            />
            <Text numberOfLines={1} style={[styles.dish, { width: side }]}>
              {name}
            </Text>
          </Pressable>
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  hero: { alignItems: 'center', paddingTop: 20, paddingHorizontal: MARGIN },
  title: { color: RV.pine, fontSize: 26, lineHeight: 34, fontWeight: '800', letterSpacing: 2 },
  rule: { width: 32, height: 2, marginVertical: 10, backgroundColor: RV.gold },
  line: { color: RV.mute, fontSize: 13, lineHeight: 21, textAlign: 'center' },
  figures: { flexDirection: 'row', alignSelf: 'stretch', marginTop: 12 },
  figure: { flex: 1, alignItems: 'center' },
  value: { color: RV.navy, fontSize: 24, lineHeight: 32, fontWeight: '800' },
  label: { color: RV.mute, fontSize: 12, lineHeight: 18 },
  chips: { alignItems: 'center', gap: 8, height: 60, paddingHorizontal: MARGIN },
  chip: {
    justifyContent: 'center',
    minHeight: 34,
    paddingHorizontal: 14,
    borderRadius: 17,
    borderWidth: 1,
    borderColor: RV.line,
    backgroundColor: RV.card,
  },
  chosen: { borderColor: RV.pine, backgroundColor: RV.pine },
  chipText: { color: RV.ink, fontSize: 13 },
  chosenText: { color: '#fff' },
  notice: {
    alignItems: 'center',
    gap: 6,
    marginHorizontal: MARGIN,
    paddingHorizontal: 12,
    paddingVertical: 22,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: RV.line,
    backgroundColor: RV.card,
  },
  heading: { color: RV.pine, fontSize: 17, lineHeight: 24, fontWeight: '800' },
  action: { marginTop: 8, paddingHorizontal: 24 },
  own: { marginTop: 20, paddingHorizontal: MARGIN },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: TILE_GAP, marginTop: 10 },
  tile: { borderRadius: radii.md, backgroundColor: RV.line },
  dish: { marginTop: 4, color: RV.ink, fontSize: 12, lineHeight: 18, textAlign: 'center' },
})
