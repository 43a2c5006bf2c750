/*
 * Shows the foot of the discussion: a field with a send button for someone signed in, otherwise a
 * single button that calls `signIn`. The draft and the sending flag live in the `discussion`
 * store, so each change of the text goes to `discussion.type` and returns as the field's value.
 * `onSent` runs only if `send` resolves to something truthy.
 */
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Pressable } from '@/components/basic/Pressable'
import { PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { growingField } from '@/platform/views/growingField'
import type { Discussion } from '../reader/discussion'
import type { LetterStyles } from './letterStyles'

const LONGEST_COMMENT = 500

interface Props {
  discussion: Discussion
  signedIn: boolean
  letterStyles: LetterStyles
  /**
   * The drawer passes its `keepToEnd` here, which brings the list to its last row.
   */
  onSent(): void
}

export function CommentBar({ discussion, signedIn, letterStyles, onSent }: Props) {
  const { draft, sending } = useStore(discussion)
  const { bottom } = useSafeAreaInsets()
  // A draft of nothing but spaces or line breaks trims to nothing and cannot be sent. While
  // `sending` is set the button is off too, so a second press does not send again.
  const waiting = sending || !draft.trim()
  // The field below makes the same choice by `night` for its own ground. Change the two together,
  // or the field may no longer stand out from the bar.
  const ground = {
    backgroundColor: letterStyles.night ? letterStyles.bgSoft : colors.darkGreen,
    borderTopColor: letterStyles.line,
  }
  return (
    <View style={[styles.bar, ground, { paddingBottom: bottom + 8 }]}>
      {signedIn ? (
        <>
          <TextInput
            multiline
            accessibilityLabel="评论"
            placeholder="说两句（不发广告、联系方式和链接）"
            placeholderTextColor={letterStyles.inkSoft}
            maxLength={LONGEST_COMMENT}
            value={draft}
            onChangeText={discussion.type}
            style={[
              styles.field,
              growingField,
              {
                color: letterStyles.ink,
                backgroundColor: letterStyles.night ? letterStyles.deep : letterStyles.bgSoft,
              },
            ]}
          />
          <Pressable
            accessibilityRole="button"
            disabled={waiting}
            onPress={() => discussion.send().then((sent) => sent && onSent())}
            style={[styles.send, waiting && styles.waiting]}
          >
            <Text style={styles.sendText}>发</Text>
          </Pressable>
        </>
      ) : (
        <Pressable accessibilityRole="button" onPress={discussion.signIn} style={styles.invite}>
          <Text style={[styles.inviteText, { color: letterStyles.gold }]}>起个网名，就能评论和点赞 →</Text>
        </Pressable>
      )}
    </View>
  )
}

/**
 * One line of text is 22 high with 10 of padding above and below, which makes 42: the field's
 * least height and the button's height. At 120 the field stops growing, and `flex-end` keeps the
 * button beside the last line.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 8,
    paddingHorizontal: 12,
    paddingTop: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  field: {
    flex: 1,
    minHeight: 42,
    maxHeight: 120,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 21,
    fontSize: 14,
    lineHeight: 22,
  },
  send: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 48,
    height: 42,
    borderRadius: 21,
    backgroundColor: colors.goldDeep,
  },
  waiting: { opacity: 0.5 },
  sendText: { color: PAPER.ink, fontSize: 15, fontWeight: '700' },
  invite: { flex: 1, alignItems: 'center', justifyContent: 'center', minHeight: 42 },
  inviteText: { fontSize: 14, fontWeight: '600' },
})
