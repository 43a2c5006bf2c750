/*
 * Draws the suggested sentences as a centred, wrapping row of buttons along the bottom of its
 * parent. A tap hands the bare sentence to onPress, without the corner brackets it is shown in.
 * The component keeps no state, and its colours follow night.
 */
import { StyleSheet, Text, View, type ViewProps } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { FIRST_MEET_CHIPS } from '../stage/stage'
import { stageStylesOf } from './stageStyles'

/**
 * onLayout is passed to the outer row, so the height it reports includes the bottom padding and
 * any further line the chips wrap onto. A parent can make room by that number alone.
 */
interface Props extends Pick<ViewProps, 'onLayout'> {
  night: boolean
  onPress: (sentence: string) => void
}

/** Three things to try, on the very first visit. */
export function FirstMeetChips({ night, onPress, onLayout }: Props) {
  const stageStyles = stageStylesOf(night)
  return (
    <View onLayout={onLayout} style={styles.row}>
      {FIRST_MEET_CHIPS.map((sentence) => (
        <Pressable
          key={sentence}
          accessibilityRole="button"
          accessibilityLabel={`跟豆卷说：${sentence}`}
          onPress={() => onPress(sentence)}
          style={({ pressed }) => [
            styles.chip,
            { backgroundColor: stageStyles.bubble, borderColor: stageStyles.rim },
            pressed && styles.pressed,
          ]}
        >
          <Text style={[styles.sentence, { color: stageStyles.warm }]}>「{sentence}」</Text>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    position: 'absolute',
    bottom: 0,
    width: '100%',
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: 6,
    // The last two stand side by side on a screen of 320.
    paddingHorizontal: 4,
    paddingBottom: 10,
  },
  chip: { minHeight: 36, justifyContent: 'center', paddingHorizontal: 6, borderRadius: 18, borderWidth: 1 },
  pressed: { opacity: 0.6 },
  sentence: { fontSize: 14, fontWeight: '600' },
})
