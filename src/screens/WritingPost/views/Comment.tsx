/*
 * Draws one comment as a box and puts the answers to it inside by rendering itself again for each.
 * At every level `replies` is asked with the comment's own id, so a branch ends where that gives
 * an empty list. `depth` grows by one per level and decides the ground and the margins, while the
 * other props go down unchanged. No state is kept here: presses leave through the two callbacks.
 */
import { StyleSheet, Text, View } from 'react-native'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { Pressable } from '@/components/basic/Pressable'
import { AuthorAvatar } from '@/components/writing/AuthorAvatar'
import { colors, radii } from '@/constants/theme'
import { hasMenu } from '../reader/discussion'
import type { Remark } from '../reader/post'
import type { LetterStyles } from './letterStyles'

const LONG_PRESS_MS = 500
/** Deeper replies move in no further, or no room would be left for their words. */
const DEEPEST_INDENT = 8

interface Props {
  c: Remark
  /**
   * The result is mapped straight away, so a comment without answers must give an empty list.
   */
  replies(id: string): Remark[]
  /**
   * The drawer starts each thread at 0, and only deeper levels get the margins of a reply.
   */
  depth: number
  onLongPress(comment: Remark): void
  onOpenAuthor(comment: Remark): void
  userId: string
  letterStyles: LetterStyles
}

/** One comment, with the answers to it inside. */
export function Comment({ c, depth, ...shared }: Props) {
  // A prop added to Props reaches the nested comments through `shared` by itself; only `c` and
  // `depth` are set anew.
  const { replies, onLongPress, onOpenAuthor, userId, letterStyles } = shared
  const menu = hasMenu(c, userId)
  // Spread on both pressables, because the author's row takes the touches that land on it and the
  // outer one would miss a long press there.
  const held = { delayLongPress: LONG_PRESS_MS, onLongPress: menu ? () => onLongPress(c) : undefined }
  // Later styles win. At depth 1 the right margin is 10 in place of 4, depth 8 still has the
  // margins of a reply, and at depth 9 both side margins drop to 0.
  return (
    <View
      style={[
        styles.box,
        { borderColor: letterStyles.line, backgroundColor: depth > 0 ? letterStyles.bg : letterStyles.bgSoft },
        depth > 0 && styles.reply,
        depth > DEEPEST_INDENT && styles.flush,
        depth === 1 && styles.firstReply,
      ]}
    >
      {c.is_ai && <View style={styles.stripe} />}
      <Pressable accessible={false} tabIndex={-1} {...held} style={styles.own}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={c.author.name}
          hitSlop={6}
          onPress={() => onOpenAuthor(c)}
          {...held}
          style={styles.head}
        >
          <AuthorAvatar size={28} author={c.author} ai={c.is_ai} />
          <Text numberOfLines={1} style={[styles.name, { color: letterStyles.ink }]}>
            {c.author.name}
            {c.is_ai && c.author.tag ? (
              <Text style={[styles.tag, { color: letterStyles.inkSoft }]}>{`　${c.author.tag}`}</Text>
            ) : null}
          </Text>
        </Pressable>
        {/* Selecting begins with a long press too, and would take it from the menu. */}
        <Text selectable={!menu} style={[styles.body, { color: letterStyles.ink }]}>
          {c.body}
        </Text>
        {c.is_ai && <AiGenLabel dark={letterStyles.night} style={styles.label} />}
      </Pressable>
      {replies(c.id).map((reply) => (
        <Comment key={reply.id} c={reply} depth={depth + 1} {...shared} />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { paddingVertical: 12, borderRadius: radii.lg, borderWidth: StyleSheet.hairlineWidth, overflow: 'hidden' },
  reply: { marginTop: 10, marginLeft: 12, marginRight: 4 },
  firstReply: { marginRight: 10 },
  flush: { marginLeft: 0, marginRight: 0 },
  stripe: { position: 'absolute', left: 0, top: 0, bottom: 0, width: 3, backgroundColor: colors.goldDeep },
  own: { gap: 6, paddingHorizontal: 14, cursor: 'auto' },
  head: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start', gap: 9, maxWidth: '100%' },
  name: { flexShrink: 1, fontSize: 14, fontWeight: '700', userSelect: 'none' },
  tag: { fontSize: 11, fontWeight: '400' },
  body: { fontSize: 15, lineHeight: 24 },
  label: { marginTop: 2 },
})
