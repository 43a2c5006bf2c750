import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useState } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { whileLaidOut } from '@/components/basic/whileLaidOut'
import { ReviewButton } from '@/components/reviews/ReviewButton'
import { RV } from '@/components/reviews/reviewStyles'
import { textOf } from '@/lib/shape'
import { createStore, useStore } from '@/lib/store'
import { cutText } from '@/lib/text'
import type { RouteParams } from '@/services/navigation'
import { Columns } from './Columns'
import { columnWidthFor, MARGIN } from './masonry'
import { Chips, Hero, Invitation, NotLoaded, OwnPhotos } from './Sections'
import { Viewer } from './Viewer'
import { createWall } from './wall'
import { postSubline } from './wallLines'

const LONGEST_DISH_ID = 60
const FEWEST_OWN_PHOTOS = 3

export function ReviewWallScreen({ route, navigation }: NativeStackScreenProps<RouteParams, 'ReviewWall'>) {
  const [wall] = useState(() => createWall(cutText(textOf(route.params?.dish), LONGEST_DISH_ID)))
  const [offset] = useState(() => createStore(0))
  const { stats, dish, reviews, more, loading, failed, ownPhotos, viewed } = useStore(wall)
  const { width, height } = useWindowDimensions()
  const { bottom } = useSafeAreaInsets()
  const shown = useScreenShown()
  const bare = !loading && reviews.length === 0
  const toMenu = () => navigation.navigate('Menu')
  const toCheckin = () => navigation.navigate('Checkin')
  useEffect(() => void wall.load(), [wall])

  return (
    <View style={styles.screen}>
      <ScrollView
        scrollEventThrottle={16}
        onScroll={whileLaidOut(({ y }) => offset.set(y))}
        contentContainerStyle={styles.page}
      >
        <Hero stats={stats} />
        <Chips stats={stats} dish={dish} onDish={wall.filter} />
        <View style={styles.wall}>
          {bare && (failed ? <NotLoaded onRetry={wall.load} /> : <Invitation onPress={toCheckin} />)}
          <Columns
            reviews={reviews}
            width={columnWidthFor(width)}
            screenHeight={height}
            offset={offset}
            onOpen={wall.view}
          />
          {loading === 'first' && (
            <ActivityIndicator accessibilityLabel="正在加载" color={RV.pine} style={styles.spinner} />
          )}
        </View>
        {more && (
          <ReviewButton
            quiet
            label={failed ? '没加载出来，再试一次' : '再看看'}
            onPress={wall.loadMore}
            style={styles.more}
          >
            {loading && <ActivityIndicator color={RV.pine} />}
          </ReviewButton>
        )}
        {ownPhotos.length >= FEWEST_OWN_PHOTOS && <OwnPhotos photos={ownPhotos} onPress={toMenu} />}
      </ScrollView>
      <View style={[styles.bar, { paddingBottom: bottom + 10 }]}>
        <ReviewButton quiet label="我也想吃" onPress={toMenu} style={styles.order} />
        <ReviewButton label="我吃过，晒一张" onPress={toCheckin} style={styles.post}>
          <Text style={styles.subline}>{postSubline(stats)}</Text>
        </ReviewButton>
      </View>
      {viewed && shown && <Viewer wall={wall} {...viewed} />}
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: RV.paper },
  page: { paddingBottom: 24 },
  wall: { minHeight: 72 },
  // Over the cards, so that those of the last dish stay in place.
  spinner: {
    position: 'absolute',
    top: 16,
    alignSelf: 'center',
    padding: 10,
    borderRadius: 20,
    backgroundColor: RV.paper,
  },
  more: { flexDirection: 'row', gap: 8, alignSelf: 'center', minWidth: 160, marginTop: 6 },
  bar: {
    flexDirection: 'row',
    gap: 10,
    paddingTop: 10,
    paddingHorizontal: MARGIN,
    borderTopWidth: 1,
    borderTopColor: RV.line,
    backgroundColor: RV.card,
  },
  order: { flex: 1 },
  post: { flex: 2 },
  subline: { color: RV.line, fontSize: 11, lineHeight: 16, textAlign: 'center' },
})
