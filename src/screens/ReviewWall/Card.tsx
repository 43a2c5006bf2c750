import { Image, StyleSheet, Text, View } from 'react-native'
import type { WallReview } from '@/api/reviewWall'
import { Pressable } from '@/components/basic/Pressable'
import { abs, ateLine, RV, starText } from '@/components/reviews/reviewStyles'
import { radii } from '@/constants/theme'
import { photoHeight } from './masonry'
import { REAL_ORDER, whoLine } from './wallLines'

interface Props {
  review: WallReview
  width: number
  onPress: () => void
}

export function Card({ review, width, onPress }: Props) {
  const { name, photos, featured, stars, text, dishes, reply } = review
  const [photo] = photos
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${name} 的晒单`}
      onPress={onPress}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      {photo && (
        <>
          <Image
            source={{ uri: abs(photo.thumb) }}
            resizeMethod="resize"
            // Whole points: a browser reports no fractions of a height, and they would add up.
            style={[styles.photo, { height: Math.round(photoHeight(review, width)) }]}
          />
          {featured && <Text style={[styles.badge, styles.featured]}>精选</Text>}
          {photos.length > 1 && <Text style={[styles.badge, styles.count]}>{`${photos.length} 张`}</Text>}
        </>
      )}
      <View style={styles.words}>
        <Text style={styles.stars}>{starText(stars)}</Text>
        {text ? (
          <Text numberOfLines={photo ? 4 : 8} style={styles.text}>
            {text}
          </Text>
        ) : null}
        <Text style={styles.real}>{REAL_ORDER}</Text>
        <Text numberOfLines={2} style={styles.small}>
          {whoLine(review)}
        </Text>
        {dishes.length > 0 && (
          <Text numberOfLines={2} style={styles.small}>
            {ateLine(dishes)}
          </Text>
        )}
        {reply ? (
          <Text style={styles.reply}>
            <Text style={styles.restaurant}>岚禾：</Text>
            {reply}
          </Text>
        ) : null}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { borderRadius: radii.md, borderWidth: 1, borderColor: RV.line, backgroundColor: RV.card, overflow: 'hidden' },
  pressed: { opacity: 0.8 },
  photo: { width: '100%', backgroundColor: RV.line },
  badge: {
    position: 'absolute',
    top: 8,
    paddingHorizontal: 8,
    borderRadius: 10,
    color: '#fff',
    fontSize: 11,
    lineHeight: 20,
    fontWeight: '700',
    overflow: 'hidden',
  },
  featured: { left: 8, backgroundColor: RV.gold },
  count: { right: 8, backgroundColor: 'rgba(0,0,0,0.5)' },
  words: { gap: 2, padding: 10, paddingTop: 8 },
  stars: { color: RV.gold, fontSize: 13, lineHeight: 18, letterSpacing: 1 },
  text: { marginBottom: 4, color: RV.ink, fontSize: 14, lineHeight: 21 },
  real: { color: '#3B7A52', fontSize: 11, lineHeight: 16, fontWeight: '600' },
  small: { color: RV.mute, fontSize: 11, lineHeight: 16 },
  reply: {
    marginTop: 6,
    padding: 8,
    borderRadius: radii.sm,
    color: RV.ink,
    backgroundColor: '#F3ECDD',
    fontSize: 12,
    lineHeight: 18,
    overflow: 'hidden',
  },
  restaurant: { color: RV.pine, fontWeight: '700' },
})
