import { type NavigationProp, type RouteProp, StackActions, useNavigation } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, type ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { screenSeen } from '@/components/basic/screenSeen'
import { useLightStatusBar } from '@/components/basic/useLightStatusBar'
import { colors } from '@/constants/theme'
import { textOf } from '@/lib/shape'
import { useStore } from '@/lib/store'
import { auth, useAuth } from '@/services/account/auth'
import { goFace, goHome, type RouteParams, replaceScreen } from '@/services/navigation'
import { DoujuanFloat } from './DoujuanFloat/DoujuanFloat'
import { ReaderPlayer } from './ReaderPlayer/ReaderPlayer'
import { inUse } from './reader/discussion'
import { FOOTER_HEIGHT, PLAYER_HEIGHT } from './reader/layout'
import type { Post } from './reader/post'
import { createReader, type Reader, type ReaderParams } from './reader/reader'
import { createStrip } from './reader/strip'
import { Footer, Header } from './views/Bars'
import { CareCard } from './views/CareCard'
import { Drawer } from './views/Drawer'
import { type LetterStyles, useLetterStyles } from './views/letterStyles'
import { Strip } from './views/Strip'

type Navigation = NavigationProp<RouteParams>

/** Each reader lives for one post. */
export function WritingPostScreen({ route }: { route: Partial<RouteProp<RouteParams, 'WritingPost'>> }) {
  const params = route.params ?? { id: '' }
  return <PostReader key={textOf(params.id)} params={params} />
}

function useReader(params: ReaderParams, userId: string): Reader {
  const navigation = useNavigation<Navigation>()
  const window = useWindowDimensions()
  const { top, bottom } = useSafeAreaInsets()
  const { width } = window
  const height = window.height - top - bottom

  const [reader] = useState(() =>
    createReader(
      params,
      { width, height },
      {
        userId: () => textOf(auth.getSnapshot().user?.id),
        signIn: () => navigation.navigate('Register'),
        // This screen, also when another has been opened over it meanwhile.
        leave: () => navigation.dispatch({ ...StackActions.pop(), target: navigation.getState().key }),
        replace: (next) => replaceScreen(navigation, 'WritingPost', next),
        seen: screenSeen(navigation),
      },
    ),
  )
  useEffect(() => reader.open(), [reader])
  useEffect(() => reader.resize({ width, height }), [reader, width, height])

  // A post is loaded for one user: for another, its "mine" and "liked" marks would be wrong.
  const loadedFor = useRef(userId)
  useEffect(() => {
    if (loadedFor.current !== userId) reader.reload()
    loadedFor.current = userId
  }, [reader, userId])
  return reader
}

function PostReader({ params }: { params: ReaderParams }) {
  const userId = useAuth((state) => textOf(state.user?.id))
  const reader = useReader(params, userId)
  const { post, error, listening, wantedAt, night, sleep } = useStore(reader)
  const discussing = useStore(reader.discussion, (state) => state.open)
  const letterStyles = useLetterStyles(reader)
  const { top, bottom } = useSafeAreaInsets()
  const drawerUp = discussing && Boolean(post) && !error
  // After an error there is no drawer that could still be closed.
  const nextWaits = useStore(reader.discussion, ({ draft }) => inUse({ open: drawerUp, draft }))
  useLightStatusBar(night)

  return (
    <KeyboardSafeView style={[styles.screen, { backgroundColor: letterStyles.deep }]}>
      <View aria-hidden={drawerUp} style={[styles.screen, { paddingTop: top }]}>
        {post && !error ? null : (
          <View style={styles.middle}>
            {error ? (
              <Text accessibilityRole="alert" style={styles.error}>
                {error}
              </Text>
            ) : (
              <ActivityIndicator accessibilityLabel="正在打开" color={colors.goldDeep} />
            )}
          </View>
        )}
        {post && !error && <Letter reader={reader} post={post} letterStyles={letterStyles} />}
        {/* A letter that is gone takes its pages away, never the voice. */}
        {post && listening && (
          <ReaderPlayer
            post={post}
            autoStart={params.autoListen}
            wantedAt={wantedAt}
            night={night}
            sleep={sleep}
            nextWaits={nextWaits}
            onNext={reader.onNext}
            nextId={reader.nextId}
            onToggleNight={reader.toggleNight}
            onClose={() => reader.listen(false)}
          />
        )}
        <View style={{ height: bottom }} />
      </View>
      {post && drawerUp && <Drawer reader={reader} post={post} userId={userId} letterStyles={letterStyles} />}
    </KeyboardSafeView>
  )
}

/** The pages with their bars, and the mascot over them. */
function Letter({ reader, post, letterStyles }: { reader: Reader; post: Post; letterStyles: LetterStyles }) {
  const navigation = useNavigation<Navigation>()
  const row = useRef<ScrollView>(null)
  const [strip] = useState(() =>
    createStrip(reader.book, {
      scrollTo: (x, animated) => row.current?.scrollTo({ x, animated }),
      openDrawer: reader.discussion.open,
    }),
  )
  useEffect(() => strip.stop, [strip])
  const { listening, night, careShown } = useStore(reader)
  const discussing = useStore(reader.discussion, (state) => state.open)
  const dragged = useStore(strip.dragged)
  // The card has a mascot of its own, and would cut the floating one in half.
  const care = careShown ? post.care : null

  return (
    <>
      <Header reader={reader} letterStyles={letterStyles} onBack={navigation.goBack} />
      <Strip reader={reader} strip={strip} row={row} post={post} letterStyles={letterStyles} />
      <Footer reader={reader} letterStyles={letterStyles} post={post} onDiscuss={strip.openDrawer} />
      {!discussing && (
        <DoujuanFloat
          size={78}
          peek={0.45}
          topGap={62}
          bottomGap={FOOTER_HEIGHT + (listening ? PLAYER_HEIGHT : 0) + 56}
          hidden={dragged || Boolean(care)}
          state={listening ? 'talking' : night ? 'sleepy' : undefined}
          onPress={() => goFace(navigation)}
          onLongPress={() => goHome(navigation)}
        />
      )}
      {!discussing && care && (
        <CareCard
          care={care}
          lift={listening ? PLAYER_HEIGHT : 0}
          onClose={reader.hideCare}
          onOpenDish={(item) => navigation.navigate('DishDetail', { item })}
          onSnack={(say) => goHome(navigation, { say, at: Date.now() })}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, overflow: 'hidden' },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  error: { padding: 30, color: colors.danger, fontSize: 14, lineHeight: 22, textAlign: 'center' },
})
