/*
 * Shows a post's discussion in a sheet above the reading pages, with the actions for the post, the
 * threads and the field for a new comment. `createSlide` owns the sheet's position. The tap
 * outside, the close button, `useBack` and a long enough drag all go through its `close`, which
 * calls `discussion.close` only once the sheet has slid away. The list and every nested `Comment`
 * share one lookup of replies made from `post.comments`, and a sent comment brings the list to its
 * end.
 */
import { useEffect, useMemo, useState } from 'react'
import { Animated, FlatList, PanResponder, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { to } from '@/components/basic/animation'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { useBack } from '@/components/basic/useBack'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { keyboards } from '@/platform/keyboards'
import { nativeDriver } from '@/platform/views/driver'
import { paging } from '@/platform/views/paging'
import { type Discussion, discussionTitle, repliesIn } from '../reader/discussion'
import type { Post, Remark } from '../reader/post'
import type { Reader } from '../reader/reader'
import { Comment } from './Comment'
import { CommentBar } from './CommentBar'
import { type LetterStyles, pressedStyle } from './letterStyles'
import { useListEnd } from './useListEnd'
import { useOpenAuthor } from './useOpenAuthor'

/**
 * Distances of the finger. A pull of 50 moves the position to 50 / 400 = 0.125 and springs back on
 * release; a pull of 100 moves it to 0.25 and closes.
 */
const DRAG = { taken: 6, closes: 60, whole: 400 }
const CLOSING_MS = 220

/** The sheet's way up and down: `position` is 0 when it is open and 1 when it is out of sight. */
function createSlide(onGone: () => void) {
  // Starts out of sight, so the first `rise` has the whole way to go.
  const position = new Animated.Value(1)
  const rise = () =>
    Animated.spring(position, { toValue: 0, damping: 22, stiffness: 220, useNativeDriver: nativeDriver }).start()
  // Does not take the drawer away itself: `onGone` does that when the slide has ended.
  function close() {
    keyboards.dismiss()
    // `finished` is false when something else takes over the position, such as a new drag or
    // `rise`. The drawer then stays, since `onGone` is not called.
    to(position, 1, CLOSING_MS).start(({ finished }) => finished && onGone())
  }
  const { panHandlers } = PanResponder.create({
    // Takes a touch on the bare handle at once. The close button lies deeper and is asked first,
    // so it still gets its taps.
    onStartShouldSetPanResponder: () => true,
    // Capture asks the handle before the button inside it, so a drag that begins on the button
    // moves the sheet. Up to 6 of movement still counts as a tap.
    onMoveShouldSetPanResponderCapture: (_event, { dy }) => Math.abs(dy) > DRAG.taken,
    // An upward pull changes nothing, and the position never goes past 1 however far the finger
    // travels.
    onPanResponderMove: (_event, { dy }) => dy > DRAG.taken && position.setValue(Math.min(1, dy / DRAG.whole)),
    onPanResponderRelease: (_event, { dy }) => (dy > DRAG.closes ? close() : rise()),
    onPanResponderTerminate: rise,
  })
  return { position, rise, close, handle: panHandlers }
}

interface Props {
  reader: Reader
  post: Post
  /**
   * Empty counts as not signed in: the comment bar, the tip under the list and the report action
   * go by it.
   */
  userId: string
  letterStyles: LetterStyles
}

/** The discussion, risen over the pages. */
export function Drawer({ reader: { book, discussion }, post, userId, letterStyles }: Props) {
  // Both the sheet's height and the length of its slide. A window 800 high gives 528, so position
  // 0.25 puts the sheet 132 down and position 1 puts it just out of sight.
  const height = Math.round(useWindowDimensions().height * 0.66)
  // The book counts its pages from 0, the reader from 1.
  const pageNumber = useStore(book, (state) => state.index + 1)
  // Made once for the life of the drawer. A new slide on each render would begin at 1 again and
  // lose the drag in progress.
  const [slide] = useState(() => createSlide(discussion.close))
  // Runs once after the first render. `rise` returns nothing, so there is no cleanup.
  useEffect(slide.rise, [])
  useBack(true, slide.close)

  const openAuthor = useOpenAuthor()
  // Made anew only when the comments array is replaced. A comment pushed into the old array would
  // not show up in the threads.
  const replies = useMemo(() => repliesIn(post.comments), [post.comments])
  // `listProps` holds the ref and the scroll and size handlers that `keepToEnd` depends on, so
  // they must all reach the list.
  const { keepToEnd, listProps } = useListEnd<Remark>()

  const soft = { color: letterStyles.inkSoft }
  // The spring's swing past the top would lift the sheet off the screen's edge.
  const translateY = slide.position.interpolate({ inputRange: [0, 1], outputRange: [0, height], extrapolate: 'clamp' })
  return (
    <View style={styles.layer}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="收起讨论"
        onPress={slide.close}
        style={StyleSheet.absoluteFill}
      />
      <Animated.View
        style={[styles.sheet, { height, backgroundColor: letterStyles.deep, transform: [{ translateY }] }]}
      >
        <View {...slide.handle} style={[styles.handle, paging.grip]}>
          <View style={[styles.bar, { backgroundColor: letterStyles.inkSoft }]} />
          <View style={styles.titleRow}>
            <Text accessibilityRole="header" numberOfLines={1} style={[styles.title, { color: letterStyles.ink }]}>
              {discussionTitle(post.comments)}
            </Text>
            <Pressable accessibilityRole="button" onPress={slide.close} style={styles.close}>
              <Text maxFontSizeMultiplier={1.2} style={[styles.note, soft]}>
                {`第 ${pageNumber} 页 · 往下拉回去接着读`}
              </Text>
              <Icon name="chevron-down" size={18} color={letterStyles.inkSoft} />
            </Pressable>
          </View>
        </View>
        <FlatList
          {...listProps}
          data={replies('')}
          keyExtractor={({ id }) => id}
          renderItem={({ item }) => (
            <View style={styles.thread}>
              <Comment
                c={item}
                replies={replies}
                depth={0}
                onLongPress={discussion.onCommentLongPress}
                onOpenAuthor={openAuthor}
                userId={userId}
                letterStyles={letterStyles}
              />
            </View>
          )}
          ListHeaderComponent={
            <>
              <Actions discussion={discussion} post={post} userId={userId} letterStyles={letterStyles} />
              {post.ai_likes > 0 && (
                <Text style={[styles.note, styles.aiLikes, soft]}>{`${post.ai_likes} 位 AI 网友赞过`}</Text>
              )}
              {post.comments.length === 0 && (
                <Text style={[styles.waiting, soft]}>网友们正在读，评论会在这几分钟里陆续出现…</Text>
              )}
            </>
          }
          ListFooterComponent={
            userId && replies('').length > 0 ? (
              <Text style={[styles.note, styles.tip, soft]}>长按他人评论可举报或拉黑</Text>
            ) : null
          }
          keyboardShouldPersistTaps="handled"
          // On Android a text that can be selected does not survive being clipped away.
          removeClippedSubviews={false}
          contentContainerStyle={styles.list}
        />
        <CommentBar discussion={discussion} signedIn={Boolean(userId)} letterStyles={letterStyles} onSent={keepToEnd} />
      </Animated.View>
    </View>
  )
}

function Actions({ discussion, post, userId, letterStyles }: Omit<Props, 'reader'> & { discussion: Discussion }) {
  // The label falls back to the visible word. The likes pass one of their own, since a bare number
  // read aloud would not say what the button does.
  const action = (icon: IconName, word: string, onPress: () => void, color = letterStyles.inkSoft, label = word) => (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      style={({ pressed }) => [styles.action, pressed && pressedStyle]}
    >
      <Icon name={icon} size={19} color={color} />
      <Text style={[styles.actionText, { color }]}>{word}</Text>
    </Pressable>
  )
  const likes = String(post.likes)
  // Both hearts call the same `discussion.like`. The stretching gap pushes the last action to the
  // far side: deleting for one's own post, reporting for another's if the user is signed in,
  // otherwise nothing.
  return (
    <View style={[styles.actions, { borderBottomColor: letterStyles.line }]}>
      {post.liked
        ? action('heart', likes, discussion.like, '#D5493F', `已赞 ${likes}`)
        : action('heart-outline', likes, discussion.like, letterStyles.inkSoft, `点赞 ${likes}`)}
      {action('share-variant-outline', '分享到朋友圈', discussion.share)}
      <View style={styles.gap} />
      {post.mine
        ? action('trash-can-outline', '删掉', discussion.removeMine, colors.danger)
        : userId !== '' && action('flag-outline', '举报', discussion.reportPost)}
    </View>
  )
}

/**
 * The layer clips the sheet while it is below the edge. In the handle, the bar's right margin of
 * 18 balances the left padding of 18, which keeps the bar in the middle.
 */
const styles = StyleSheet.create({
  layer: { position: 'absolute', inset: 0, justifyContent: 'flex-end', overflow: 'hidden' },
  sheet: {
    // Above a keyboard there is less room than it wants.
    maxHeight: '90%',
    borderTopLeftRadius: 22,
    borderTopRightRadius: 22,
    boxShadow: '0 -6px 24px rgba(20,12,4,0.3)',
  },
  handle: { paddingTop: 9, paddingLeft: 18 },
  bar: { alignSelf: 'center', width: 42, height: 5, marginRight: 18, borderRadius: 3, opacity: 0.5 },
  titleRow: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: { flex: 1, fontSize: 16, fontWeight: '700' },
  close: { flexDirection: 'row', alignItems: 'center', gap: 2, minHeight: 44, paddingRight: 14 },
  note: { fontSize: 12, lineHeight: 18 },
  list: { paddingHorizontal: 14, paddingBottom: 16 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 14, borderBottomWidth: 1 },
  action: { flexDirection: 'row', alignItems: 'center', gap: 5, minWidth: 44, minHeight: 44, paddingHorizontal: 4 },
  actionText: { fontSize: 13 },
  gap: { flex: 1 },
  aiLikes: { marginTop: 10, paddingHorizontal: 4 },
  waiting: { marginTop: 40, fontSize: 13, lineHeight: 22, textAlign: 'center' },
  thread: { paddingTop: 10 },
  tip: { marginTop: 14, textAlign: 'center' },
})
