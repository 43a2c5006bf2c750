import { type NavigationProp, useNavigation } from '@react-navigation/native'
import type { ReactNode } from 'react'
import { FlatList, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { PostSummary } from '@/api/writing'
import { colors } from '@/constants/theme'
import type { RouteParams } from '@/services/navigation'
import { PostCard } from './PostCard'

interface Props {
  /** What stands above the posts. */
  children: ReactNode
  heading: string
  posts: PostSummary[] | undefined
  /** In place of the posts when there are none. */
  empty: string
  footer?: ReactNode
}

/** A page about one writer, which ends in their posts. */
export function PostsPage({ children, heading, posts, empty, footer }: Props) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const { bottom } = useSafeAreaInsets()
  return (
    <FlatList
      data={posts}
      keyExtractor={({ id }) => String(id)}
      renderItem={({ item }) => (
        <View style={styles.post}>
          <PostCard item={item} onPress={() => navigation.navigate('WritingPost', { id: item.id })} />
        </View>
      )}
      ListHeaderComponent={
        <View style={styles.stack}>
          {children}
          <Heading text={heading} />
        </View>
      }
      ListEmptyComponent={<Text style={styles.empty}>{empty}</Text>}
      ListFooterComponent={footer ? <View style={[styles.stack, styles.post]}>{footer}</View> : null}
      initialNumToRender={4}
      keyboardShouldPersistTaps="handled"
      // Android would take the keyboard from a field in the header.
      removeClippedSubviews={false}
      contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}
    />
  )
}

export function Heading({ text }: { text: string }) {
  return (
    <Text accessibilityRole="header" style={styles.heading}>
      {text}
    </Text>
  )
}

const styles = StyleSheet.create({
  page: { padding: 16 },
  stack: { gap: 10 },
  heading: { marginTop: 12, paddingHorizontal: 4, color: colors.white, fontSize: 16, fontWeight: '700' },
  post: { paddingTop: 12 },
  empty: { paddingHorizontal: 4, paddingTop: 10, color: colors.muted, fontSize: 14, lineHeight: 22 },
})
