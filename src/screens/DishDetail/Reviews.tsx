import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native'
import type { Review } from '@/api/community'
import { Pressable } from '@/components/basic/Pressable'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import type { RouteParams } from '@/services/navigation'
import { PhotoViewer } from './PhotoViewer'
import { largePhoto, smallPhoto, starsOf, useReviews } from './reviews'

/** What others say of the dish, and the way to say something oneself. */
export function Reviews({ dishId }: { dishId: string }) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const reviews = useReviews(dishId)
  const [viewer, setViewer] = useState<{ photos: string[]; first: number } | null>(null)
  const shown = useScreenShown()
  const write = () => navigation.navigate('Checkin')

  if (!reviews.length) {
    return (
      <View style={styles.box}>
        <Text accessibilityRole="header" style={styles.title}>
          吃过的人说
        </Text>
        <Text style={styles.text}>这道菜还没有人评价。吃过的话来说两句，带图还送积分。</Text>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="写评价"
          onPress={write}
          style={({ pressed }) => [styles.write, pressed && styles.pressed]}
        >
          <Text style={styles.writeText}>✍️ 我吃过，写两句评价</Text>
        </Pressable>
      </View>
    )
  }
  return (
    <View style={styles.box}>
      <View style={styles.head}>
        <Text accessibilityRole="header" style={[styles.title, styles.grow]}>
          吃过的人说
        </Text>
        <Pressable accessibilityRole="button" style={styles.target} onPress={write}>
          <Text style={styles.link}>✍️ 写评价</Text>
        </Pressable>
        <Pressable
          accessibilityRole="button"
          style={styles.target}
          onPress={() => navigation.navigate('ReviewWall', { dish: dishId })}
        >
          <Text style={styles.link}>看全部 ›</Text>
        </Pressable>
      </View>
      {reviews.map((review) => (
        <OneReview
          key={review.id}
          review={review}
          onPhoto={(first) => setViewer({ photos: (review.photos ?? []).map(largePhoto), first })}
        />
      ))}
      {viewer && shown && <PhotoViewer {...viewer} onClose={() => setViewer(null)} />}
    </View>
  )
}

function OneReview({ review, onPhoto }: { review: Review; onPhoto: (index: number) => void }) {
  const { name, stars, verified, text, photos, reply } = review
  return (
    <View style={styles.review}>
      <View style={styles.line}>
        <Text numberOfLines={1} style={styles.name}>
          {name || '牧民'}
        </Text>
        <Text style={styles.stars}>{starsOf(stars)}</Text>
        {verified === true && <Text style={styles.verified}>真实下单</Text>}
      </View>
      {text ? <Text style={styles.text}>{text}</Text> : null}
      {photos?.length ? (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.photos}>
          {photos.map((photo, index) => (
            <Pressable
              // biome-ignore lint/suspicious/noArrayIndexKey: the photos of a review never change their order
              key={index}
              accessibilityRole="button"
              accessibilityLabel={`第 ${index + 1} 张照片`}
              onPress={() => onPhoto(index)}
            >
              <Image source={{ uri: smallPhoto(photo) }} resizeMethod="resize" style={styles.photo} />
            </Pressable>
          ))}
        </ScrollView>
      ) : null}
      {reply ? <Text style={styles.reply}>{`岚禾回复：${reply}`}</Text> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { gap: 10, padding: 16, borderRadius: radii.lg, backgroundColor: colors.panel },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16 },
  grow: { flexGrow: 1 },
  title: { color: colors.white, fontSize: 16, fontWeight: '800' },
  // A browser knows no `hitSlop`.
  target: { margin: -8, paddingHorizontal: 8, paddingVertical: 10 },
  link: { color: food.goldInk, fontSize: 14, fontWeight: '600' },
  text: { color: colors.white, fontSize: 15, lineHeight: 23 },
  write: { alignItems: 'center', paddingVertical: 12, borderRadius: radii.md, backgroundColor: colors.panelSoft },
  writeText: { color: colors.white, fontSize: 15, fontWeight: '600' },
  pressed: { opacity: 0.6 },
  review: {
    gap: 6,
    paddingTop: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.line,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flexShrink: 1, color: colors.white, fontSize: 14, fontWeight: '700' },
  stars: { color: '#D9962B', fontSize: 13 },
  verified: { color: colors.success, fontSize: 12 },
  photos: { gap: 8 },
  photo: { width: 96, height: 96, borderRadius: radii.sm, backgroundColor: food.table },
  reply: {
    paddingHorizontal: 10,
    paddingVertical: 8,
    borderRadius: radii.sm,
    color: colors.muted,
    backgroundColor: colors.darkBg,
    fontSize: 13,
    lineHeight: 20,
    overflow: 'hidden',
  },
})
