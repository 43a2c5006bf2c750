/*
 * Puts the whole page together: a guest's head with a way to sign in, or a member's own page.
 * `OwnPage` creates one `me` store, has it load while the page is in front, and draws from its
 * profile, error and refreshing state. Buttons, pulling down and the edit sheet call the store's
 * methods, and results come back only through that store. The chosen tab and the drawn length are
 * the page's own state.
 */
import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native'
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useCallback, useState } from 'react'
import {
  ActivityIndicator,
  type NativeScrollEvent,
  RefreshControl,
  ScrollView,
  StyleSheet,
  Text,
  View,
} from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { squareMe, squareUpdateMe } from '@/api/writing'
import { Pressable } from '@/components/basic/Pressable'
import { useLightStatusBar } from '@/components/basic/useLightStatusBar'
import { openDeliveryMenu } from '@/components/writing/appChips'
import { BottomTalk } from '@/components/writing/BottomTalk'
import { PAPER } from '@/constants/reading'
import { SQUARE } from '@/constants/squareStyles'
import { radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { type User, useAuth } from '@/services/account/auth'
import { tell } from '@/services/asking'
import type { RouteParams } from '@/services/navigation'
import { EditSheet } from './EditSheet'
import { Guest, Head, Writer } from './Head'
import { benefitsOf, type Figure } from './lines'
import { createMe } from './me'
import { Shelf, type Tab, Tabs } from './Shelves'

/** Two columns of unequal cards make no virtual list: a long one is drawn piece by piece as its end comes near. */
const AT_A_TIME = 20

/**
 * True once less than one window of content is left below the visible part. With a window of 800
 * and content of 3000 that starts past an offset of 1400: 1400 + 2 × 800 = 3000.
 */
const nearsEnd = ({ contentOffset, contentSize, layoutMeasurement }: NativeScrollEvent) =>
  contentOffset.y + 2 * layoutMeasurement.height > contentSize.height

/** A writer's own page in the square. Another member's is another page: nothing of the one before arrives late. */
export function WritingMeScreen({ navigation, route }: NativeStackScreenProps<RouteParams, 'WritingMe'>) {
  const user = useAuth((state) => state.user)
  const { top } = useSafeAreaInsets()
  useLightStatusBar()
  // The `key` remounts `OwnPage` when the user's id changes, which gives it a new store, the first
  // tab and the starting length. For `fresh` the presence of the route parameter counts, not its
  // value. The inset is padding outside the scroll views, so content never scrolls under the
  // status bar.
  return (
    <View style={[styles.screen, { paddingTop: top }]}>
      {user ? (
        <OwnPage key={user.id} user={user} fresh={route.params?.fresh !== undefined} />
      ) : (
        <ScrollView style={styles.page}>
          <Head>
            <Guest />
          </Head>
        </ScrollView>
      )}
      <BottomTalk navigation={navigation} goDelivery={() => openDeliveryMenu(navigation)} />
    </View>
  )
}

function OwnPage({ user, fresh }: { user: User; fresh: boolean }) {
  // The initialiser runs once, so one store lives as long as the component. Calling `createMe` in
  // each render would lose the profile and the open form.
  const [me] = useState(() => createMe({ read: squareMe, write: squareUpdateMe, tell }))
  // `watch` loads at once and returns its own stop function, which runs when the page loses focus
  // or unmounts. Every return to the page therefore loads again, and polling rests while another
  // page is in front. Without `useCallback` the effect would restart after each render, and as a
  // load itself causes renders, loading would never end.
  useFocusEffect(useCallback(() => me.watch(fresh), [me, fresh]))
  const profile = useStore(me, (state) => state.profile)
  const error = useStore(me, (state) => state.error)
  // Set to true only by `me.refresh`; the loads that `watch` starts run without the pull-down
  // spinner.
  const refreshing = useStore(me, (state) => state.refreshing)
  // Tab and length share one state, so choosing a tab also puts the length back to 20 in the same
  // update.
  const [{ tab, length }, setShelf] = useState<{ tab: Tab; length: number }>({ tab: 'posts', length: AT_A_TIME })
  // Ends the growth: with 45 posts the length goes 20, 40, 60, and 45 > 60 is false. Also false
  // while there is no profile.
  const hasMore = profile !== null && profile[tab].length > length

  // Several scroll events may arrive before the next render. They all compute the new length from
  // the same old one, 20 + 20 = 40, so a fast scroll does not add several pieces at once. Error
  // and shelf can show together, because a failed reload keeps the earlier profile; the spinner is
  // for the time when there is neither.
  return (
    <>
      <ScrollView
        style={styles.page}
        refreshControl={<RefreshControl refreshing={refreshing} onRefresh={me.refresh} colors={[SQUARE.pine]} />}
        scrollEventThrottle={100}
        onScroll={({ nativeEvent }) =>
          hasMore && nearsEnd(nativeEvent) && setShelf({ tab, length: length + AT_A_TIME })
        }
      >
        <Head refreshing={refreshing} onRefresh={me.refresh}>
          <Writer user={user} profile={profile} onEdit={me.openForm} />
        </Head>
        <View style={styles.body}>
          {profile?.member && <MemberStrip benefits={benefitsOf(profile.member)} />}
          {profile?.posts.some((card) => card.just_published) && (
            <Text style={styles.published}>✅ 发布成功！AI 网友正在赶来看你的新作品，几分钟后来看评论。</Text>
          )}
          {error !== '' && (
            <Text accessibilityRole="alert" style={styles.error}>
              {error}
            </Text>
          )}
          <Tabs profile={profile} tab={tab} onTab={(next) => setShelf({ tab: next, length: AT_A_TIME })} />
          {profile && <Shelf profile={profile} tab={tab} length={length} />}
          {!profile && !error && (
            <ActivityIndicator accessibilityLabel="正在加载" color={SQUARE.pine} style={styles.spinner} />
          )}
        </View>
      </ScrollView>
      <EditSheet me={me} />
    </>
  )
}

/**
 * Two or three boxes share the width equally, since `benefitsOf` adds a third only for a coupon.
 * Each of them leads to the same page.
 */
function MemberStrip({ benefits }: { benefits: Figure[] }) {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  return (
    <View style={styles.strip}>
      {benefits.map(([value, label]) => (
        <Pressable
          key={value + label}
          accessibilityRole="button"
          onPress={() => navigate('Profile')}
          style={({ pressed }) => [styles.box, pressed && styles.pressed]}
        >
          <Text style={styles.value}>{value}</Text>
          <Text style={styles.label}>{label}</Text>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  // This green shows only behind the status bar, and keeps that readable when the head has scrolled away.
  screen: { flex: 1, backgroundColor: SQUARE.pine },
  page: { backgroundColor: PAPER.bgSoft },
  body: { gap: 10, padding: 12 },
  strip: { flexDirection: 'row', gap: 8 },
  box: {
    flex: 1,
    justifyContent: 'center',
    gap: 2,
    paddingHorizontal: 6,
    paddingVertical: 10,
    borderRadius: radii.md,
    backgroundColor: SQUARE.card,
  },
  pressed: { opacity: 0.7 },
  value: { color: SQUARE.pine, fontSize: 16, lineHeight: 22, fontWeight: '800', textAlign: 'center' },
  label: { color: PAPER.inkSoft, fontSize: 11, lineHeight: 16, textAlign: 'center' },
  published: {
    overflow: 'hidden',
    padding: 12,
    borderRadius: radii.md,
    backgroundColor: SQUARE.pineTint,
    color: SQUARE.pine,
    fontSize: 13,
    lineHeight: 20,
  },
  error: { color: PAPER.inkSoft, fontSize: 14, lineHeight: 22, textAlign: 'center' },
  spinner: { padding: 32 },
})
