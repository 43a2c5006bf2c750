import { memo, type RefObject, useCallback, useEffect, useLayoutEffect, useMemo } from 'react'
import { Animated, type GestureResponderEvent, type ScrollView, StyleSheet, View } from 'react-native'
import { useAnimatedValue } from '@/components/basic/animation'
import { Pressable } from '@/components/basic/Pressable'
import { useReduceMotion } from '@/components/basic/useReduceMotion'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { whileLaidOut } from '@/components/basic/whileLaidOut'
import { READING_TEXT } from '@/constants/reading'
import { useStore } from '@/lib/store'
import { nativeDriver } from '@/platform/views/driver'
import { paging } from '@/platform/views/paging'
import type { Post } from '../reader/post'
import type { Reader } from '../reader/reader'
import type { createStrip } from '../reader/strip'
import type { LetterStyles } from './letterStyles'
import { Page, type PageProps } from './Page'

/** Drawn on either side of the open page. */
const NEIGHBOURS = 2
/** Android lets nothing be pulled past its end, so there is this much room to pull the last page into. */
const TAIL = 72

interface Props {
  reader: Reader
  strip: ReturnType<typeof createStrip>
  row: RefObject<ScrollView | null>
  post: Post
  letterStyles: LetterStyles
}

function fingerOf({ nativeEvent }: GestureResponderEvent) {
  const { pageX, pageY } = nativeEvent.changedTouches[0] ?? nativeEvent
  return { x: pageX, y: pageY }
}

/** The pages side by side. The row is as long as the whole book, and only the pages at hand are in it. */
export function Strip({ reader, strip, row, post, letterStyles }: Props) {
  const { pages, size, index } = useStore(reader.book)
  const listening = useStore(reader, (state) => state.listening)
  const covered = useStore(reader.discussion, (state) => state.open)
  const shown = useScreenShown()
  const animated = !useReduceMotion()
  const scrollX = useAnimatedValue(index * size.width)

  const onScroll = useMemo(
    () =>
      Animated.event([{ nativeEvent: { contentOffset: { x: scrollX } } }], {
        useNativeDriver: nativeDriver,
        listener: whileLaidOut(({ x }) => strip.scrolled(x)),
      }),
    [scrollX, strip],
  )
  const turn = useCallback((by: -1 | 1) => strip.turn(by, animated), [strip, animated])
  const listen = useCallback(() => reader.listen(true), [reader])

  useEffect(() => (shown && !covered ? paging.onArrowKey(turn) : undefined), [shown, covered, turn])

  // At once, and again a frame later: only then does a phone know the row's new length.
  // biome-ignore lint/correctness/useExhaustiveDependencies: new pages are the occasion, and coming back into view
  useLayoutEffect(() => {
    const now = reader.book.getSnapshot()
    const again = strip.jumpTo(now.index)
    scrollX.setValue(now.index * now.size.width)
    const frame = requestAnimationFrame(again)
    return () => cancelAnimationFrame(frame)
  }, [pages, shown, reader, strip, scrollX])

  const from = Math.max(0, index - NEIGHBOURS)
  return (
    <Animated.ScrollView
      ref={row}
      testID="pages"
      horizontal
      pagingEnabled={paging.builtIn}
      scrollEnabled={!covered}
      showsHorizontalScrollIndicator={false}
      overScrollMode="never"
      scrollEventThrottle={16}
      onScroll={onScroll}
      onScrollBeginDrag={strip.hold}
      onScrollEndDrag={strip.letGo}
      onTouchStart={(event) => strip.touchBegan(fingerOf(event))}
      onTouchEnd={(event) => strip.touchEnded(fingerOf(event))}
      onTouchCancel={strip.touchLost}
      style={[styles.row, paging.row, { height: size.height }]}
      contentContainerStyle={{ width: pages.length * size.width + TAIL, height: size.height }}
    >
      {pages.slice(from, index + NEIGHBOURS + 1).map((page, nth) => (
        <Leaf
          // biome-ignore lint/suspicious/noArrayIndexKey: a page is known by its number
          key={from + nth}
          at={from + nth}
          open={from + nth === index}
          near={Math.abs(from + nth - index) <= 1}
          scrollX={scrollX}
          onTurn={turn}
          page={page}
          first={from + nth === 0}
          last={from + nth === pages.length - 1}
          width={size.width}
          post={post}
          letterStyles={letterStyles}
          onDiscuss={strip.openDrawer}
          onListen={listening ? undefined : listen}
        />
      ))}
    </Animated.ScrollView>
  )
}

interface LeafProps extends PageProps {
  at: number
  open: boolean
  /** This page can come into view with the next move. Pages further off need not follow the row. */
  near: boolean
  scrollX: Animated.Value
  onTurn(by: -1 | 1): void
}

const SUNK = 0.97
const VEILED = 0.18
const AWAY = { sunk: { transform: [{ scale: SUNK }] }, veiled: { opacity: VEILED } }

const SamePage = memo(Page)

/** A page in its place. It sinks back a little and darkens as it leaves. */
const Leaf = memo(function Leaf({ at, open, near, scrollX, onTurn, ...page }: LeafProps) {
  const { width, letterStyles, first } = page
  const { sunk, veiled } = useMemo(() => {
    if (!near) return AWAY
    const inputRange = [at - 1, at, at + 1].map((place) => place * width)
    const between = (away: number, here: number) =>
      scrollX.interpolate({ inputRange, outputRange: [away, here, away], extrapolate: 'clamp' })
    return { sunk: { transform: [{ scale: between(SUNK, 1) }] }, veiled: { opacity: between(VEILED, 0) } }
  }, [at, near, width, scrollX])

  const edge = (by: -1 | 1) => (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={by < 0 ? '上一页' : '下一页'}
      tabIndex={-1}
      onPress={() => onTurn(by)}
      style={[styles.edge, by < 0 ? { left: 0 } : { right: 0 }]}
    />
  )

  return (
    <View aria-hidden={!open} testID={`page ${at + 1}`} style={[styles.leaf, paging.page, { left: at * width, width }]}>
      <Animated.View style={[styles.fill, sunk]}>
        <SamePage {...page} />
        <View style={[styles.spine, { backgroundColor: letterStyles.edge }]} />
        <Animated.View style={[styles.veil, veiled]} />
      </Animated.View>
      {paging.edgesTurn && !first && edge(-1)}
      {paging.edgesTurn && edge(1)}
    </View>
  )
})

const styles = StyleSheet.create({
  row: { flexGrow: 0, flexShrink: 0 },
  leaf: { position: 'absolute', top: 0, bottom: 0 },
  fill: { flex: 1, ...paging.moving },
  spine: { position: 'absolute', left: 0, top: 0, bottom: 0, width: 6, pointerEvents: 'none' },
  veil: { position: 'absolute', inset: 0, backgroundColor: '#2A1C0C', pointerEvents: 'none', ...paging.moving },
  edge: { position: 'absolute', top: 0, bottom: 0, width: READING_TEXT.paddingH },
})
