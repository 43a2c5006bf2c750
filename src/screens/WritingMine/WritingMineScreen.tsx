import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { Heading, PostsPage } from '@/components/writing/PostsPage'
import { WritingButton } from '@/components/writing/WritingButton'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useAuth } from '@/services/account/auth'
import { tell } from '@/services/asking'
import { type RouteParams, replaceScreen } from '@/services/navigation'
import { shareText } from '@/services/share'
import { bookLines, letterLines } from './lines'
import { createMine } from './mine'
import { NameCard } from './NameCard'

/** Another member's page is another page: nothing of the one before stays or arrives late. */
export function WritingMineScreen() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const userId = useAuth((state) => state.user && String(state.user.id))
  useFocusEffect(
    useCallback(() => {
      if (!userId) replaceScreen(navigation, 'Register')
    }, [navigation, userId]),
  )
  return userId ? <MyWriting key={userId} userId={userId} /> : null
}

function MyWriting({ userId }: { userId: string }) {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  const [mine] = useState(() => createMine({ tell, share: shareText }))
  useFocusEffect(mine.load)
  const summary = useStore(mine, (state) => state.summary)
  const drafts = summary?.drafts_list ?? []
  const letters = drafts.filter(({ kind }) => kind !== 'book')
  const books = drafts.filter(({ kind }) => kind === 'book')
  const openDraft = (draftId: string) => () => navigate('WritingEditor', { draftId })

  return (
    <PostsPage
      heading="我发过的"
      posts={summary?.posts_list}
      empty="还没发过。第一篇说什么都行。"
      footer={
        <>
          <Heading text="你的东西归你" />
          <Row title="导出我全部的文章和草稿（Markdown）" note="›" onPress={mine.exportAll} style={styles.line} />
          <Text style={styles.closing}>
            岚禾不卖广告、不拿你的文字去做别的。发布的文章经 AI 整理，会标注；AI 评论会标注。
          </Text>
        </>
      }
    >
      <NameCard mine={mine} userId={userId} />
      <View style={styles.starts}>
        <WritingButton label="写一封信" gold onPress={() => navigate('WritingEditor')} style={styles.wide} />
        <WritingButton
          label="写一本书"
          onPress={() => navigate('WritingEditor', { kind: 'book' })}
          style={styles.narrow}
        />
      </View>
      {letters.length > 0 && <Heading text="信（草稿）" />}
      {letters.map((draft) => (
        <Row key={draft.id} {...letterLines(draft)} onPress={openDraft(draft.id)} style={styles.line} />
      ))}
      {books.length > 0 && <Heading text="书" />}
      {books.map((book) => (
        <Row key={book.id} {...bookLines(book, new Date())} onPress={openDraft(book.id)} style={styles.book} />
      ))}
    </PostsPage>
  )
}

interface RowProps {
  title: string
  note: string
  onPress: () => void
  style: StyleProp<ViewStyle>
}

function Row({ title, note, onPress, style }: RowProps) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [styles.row, style, pressed && styles.pressed]}
    >
      <Text numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      <Text style={styles.note}>{note}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  starts: { flexDirection: 'row', gap: 10, marginTop: 2 },
  wide: { flex: 1.3 },
  narrow: { flex: 1 },
  row: { minHeight: 52, padding: 14, borderRadius: radii.md, backgroundColor: colors.panel },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  book: { gap: 4, borderLeftWidth: 4, borderLeftColor: colors.goldDeep },
  pressed: { opacity: 0.7 },
  title: { flexGrow: 1, flexShrink: 1, color: colors.white, fontSize: 15 },
  note: { flexShrink: 0, color: colors.muted, fontSize: 12, lineHeight: 18 },
  closing: { paddingHorizontal: 4, color: colors.muted, fontSize: 12, lineHeight: 19 },
})
