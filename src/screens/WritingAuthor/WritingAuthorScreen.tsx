/*
 * Shows an author's profile and letters, and lets the reader follow or stop following. `useAuthor`
 * owns the data: it loads the profile each time the screen gains focus and merges the result of a
 * follow into what is shown. Both paths go through one `changes` object, so that loading and
 * following are not handled apart from each other. `AuthorPage` draws the state and sends people
 * who are not signed in to registration instead of following.
 */
import { type NavigationProp, useFocusEffect } from '@react-navigation/native'
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useCallback, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { AuthorProfile } from '@/api/writing'
import { Avatar } from '@/components/basic/Avatar'
import { Pressable } from '@/components/basic/Pressable'
import { PostsPage } from '@/components/writing/PostsPage'
import { NoWriter, WriterHead } from '@/components/writing/WriterHead'
import { PAPER } from '@/constants/reading'
import { colors, dark } from '@/constants/theme'
import { createChanges } from '@/lib/changes'
import { errorText } from '@/lib/errorText'
import { textOf } from '@/lib/shape'
import { useAuth } from '@/services/account/auth'
import { attempt } from '@/services/asking'
import type { RouteParams } from '@/services/navigation'
import { loadAuthor, toggleFollow } from '@/services/writing/writerPages'

/**
 * Tied to the spacing of the `agents` row; a larger number would need that row measured again.
 */
const MOST_AI_SHOWN = 8

/** Another author is another page: nothing of the one before stays or arrives late. */
export function WritingAuthorScreen({ navigation, route }: NativeStackScreenProps<RouteParams, 'WritingAuthor'>) {
  const id = textOf(route.params?.id)
  return <AuthorPage key={id} id={id} navigation={navigation} />
}

/**
 * Holds the profile, the last load's error and the busy flag of the follow button. It relies on
 * its caller being mounted anew for another `id`, as it never resets the profile itself.
 */
function useAuthor(id: string) {
  const [author, setAuthor] = useState<AuthorProfile | null>(null)
  const [error, setError] = useState('')
  const [busy, setBusy] = useState(false)
  // `createChanges` is passed, not called: React runs it on the first render and keeps that one
  // object, which the load and `follow` must share.
  const [changes] = useState(createChanges<AuthorProfile>)

  // Runs on every return to the screen, not just on mount, so the counts and letters are fetched
  // again. The `useCallback` is needed, since a new function on each render would start a load
  // each time.
  useFocusEffect(
    useCallback(() => {
      changes.madeTo(loadAuthor(id)).then(
        (loaded) => {
          // A success also clears the error of an earlier load; the error would otherwise keep
          // hiding the profile.
          setAuthor(loaded)
          setError('')
        },
        (failure) => setError(errorText(failure)),
      )
    }, [id, changes]),
  )

  async function follow() {
    setBusy(true)
    await attempt('没关注上', async () => {
      // Passes on whether the reader follows now; before a profile is loaded that counts as false.
      const followers = await toggleFollow(id, Boolean(author?.following))
      // Only the fields in the answer are replaced; the name, the letters and the rest stay. The
      // same function is noted in `changes` and applied to the profile shown, so both get the same
      // update.
      const change = changes.note((shown) => ({ ...shown, ...followers }))
      setAuthor((shown) => shown && change(shown))
    })
    // Reached once `attempt` resolves, so `attempt` is expected to deal with a failed request
    // itself.
    setBusy(false)
  }

  return { author, error, busy, follow }
}

function AuthorPage({ id, navigation }: { id: string; navigation: Pick<NavigationProp<RouteParams>, 'navigate'> }) {
  const signedIn = useAuth((state) => state.user !== null)
  const { author, error, busy, follow } = useAuthor(id)
  // The error comes first: when a reload fails, it replaces even a profile that was already on
  // screen.
  if (error || !author) return <NoWriter error={error} />

  const { name, mine, following } = author
  // Twelve AI followers give the first eight; a missing list gives an empty one, and the row is
  // left out.
  const aiRecipients = author.ai_followers?.slice(0, MOST_AI_SHOWN) ?? []
  // Left out on the reader's own page. Its height of 34 grows to 46 for the finger through
  // `hitSlop`, and `followed` must come after `follow` in the list to override its colours.
  const followButton = (
    <Pressable
      accessibilityRole="button"
      disabled={busy}
      hitSlop={6}
      onPress={() => (signedIn ? follow() : navigation.navigate('Register'))}
      style={({ pressed }) => [styles.follow, following && styles.followed, (pressed || busy) && styles.faded]}
    >
      <Text style={[styles.followText, following && styles.followedText]}>
        {following ? '已是收信人' : '成为收信人'}
      </Text>
    </Pressable>
  )
  // The recipients' count falls back to `followers` only when it is null or undefined, so a real
  // zero is shown as it is. In the row of AI followers, `name` means the follower and hides the
  // author's name from above.
  return (
    <PostsPage heading={mine ? '我写的信' : '他写的信'} posts={author.posts} empty="还没发过。">
      <WriterHead
        avatar={<Avatar size={56} initial={name} seed={author.id} uri={author.avatar_url} />}
        name={name}
        mark={mine ? null : followButton}
      >
        <View style={styles.counts}>
          <Text style={styles.count}>
            {`写了 ${textOf(author.posts_count)} 封信　${textOf(author.recipients ?? author.followers)} 位收信人`}
          </Text>
          <Text style={[styles.count, styles.soft]}>
            {`（真人 ${textOf(author.followers_human)} · AI ${textOf(author.followers_ai)}）`}
          </Text>
        </View>
      </WriterHead>
      {aiRecipients.length > 0 && (
        <View style={styles.agents}>
          <Text style={styles.agentsLabel}>AI 收信人</Text>
          {aiRecipients.map(({ key, name, avatar }) => (
            <Pressable
              key={key}
              accessibilityRole="button"
              accessibilityLabel={name}
              hitSlop={{ top: 7, bottom: 7 }}
              onPress={() => navigation.navigate('WritingAgent', { key })}
              style={({ pressed }) => pressed && styles.faded}
            >
              <Avatar ai size={30} initial={avatar?.initial || name} seed={avatar?.seed} />
            </Pressable>
          ))}
        </View>
      )}
    </PostsPage>
  )
}

const styles = StyleSheet.create({
  follow: {
    justifyContent: 'center',
    minHeight: 34,
    marginLeft: 'auto',
    paddingHorizontal: 12,
    borderRadius: 17,
    borderWidth: 1,
    borderColor: colors.gold,
    backgroundColor: dark.darkGreen,
  },
  followText: { color: dark.white, fontSize: 13, fontWeight: '700' },
  followed: { borderColor: PAPER.line, backgroundColor: 'transparent' },
  followedText: { color: PAPER.inkSoft, fontWeight: '400' },
  faded: { opacity: 0.6 },
  counts: { flexDirection: 'row', flexWrap: 'wrap' },
  count: { color: PAPER.ink, fontSize: 13, lineHeight: 20 },
  soft: { color: PAPER.inkSoft },
  // So close that all eight fit one row of a narrow phone.
  agents: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 3, paddingLeft: 4, paddingTop: 4 },
  agentsLabel: { marginRight: 3, color: colors.muted, fontSize: 12 },
})
