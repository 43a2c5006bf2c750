/*
 * Offers two ways into the form: a key that opens the keyboard and a button that records while it
 * is held. The button passes the raw touch on: press with the starting height, move with each new
 * height, then either lift or cancel. The form decides what these mean, and its filling flag comes
 * back to dim the button and change its words.
 */
import { StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Pressable } from '@/components/basic/Pressable'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import type { DeliveryForm } from './deliveryForm'

interface Props {
  form: DeliveryForm
  /**
   * The caller opens the keyboard, since the address field belongs to it.
   */
  onKeyboard: () => void
}

/** Say it all in one sentence while the button is held. */
export function SpeakBar({ form, onKeyboard }: Props) {
  // Added to the 12 of padding, so the buttons stay above the system's home bar.
  const insets = useSafeAreaInsets()
  // The selector limits redraws to changes of this flag; typing in the fields leaves the bar
  // alone.
  const filling = useStore(form, (state) => state.filling)
  // The talk button claims the touch in the capture phase, before its text could, and refuses to
  // hand it over when another view asks. The system can still take it, which counts as a cancel.
  // Heights are taken from the page, as the finger may be far outside the button.
  return (
    <View style={[styles.bar, { paddingBottom: insets.bottom + 12 }]}>
      <Text style={styles.hint}>一句话说"收货人、手机号、地址",岚禾自动分开填</Text>
      <View style={styles.row}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="打字填地址"
          onPress={onKeyboard}
          style={({ pressed }) => [styles.keyboard, pressed && styles.pressed]}
        >
          <Text style={styles.sign}>⌨️</Text>
        </Pressable>
        {/* The finger may slide anywhere; far enough up it drops the recording. */}
        <View
          accessible
          accessibilityRole="button"
          aria-busy={filling}
          onStartShouldSetResponderCapture={() => true}
          onResponderTerminationRequest={() => false}
          onResponderGrant={({ nativeEvent }) => void form.press(nativeEvent.pageY)}
          onResponderMove={({ nativeEvent }) => form.move(nativeEvent.pageY)}
          onResponderRelease={() => void form.lift()}
          onResponderTerminate={form.cancel}
          style={[styles.talk, filling && styles.pressed]}
        >
          <Text style={styles.talkText}>{filling ? '岚禾在填…' : '按住 说话'}</Text>
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    gap: 10,
    paddingHorizontal: 16,
    paddingTop: 10,
    backgroundColor: colors.panel,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.line,
  },
  hint: { color: colors.muted, fontSize: 13, lineHeight: 18, textAlign: 'center' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  keyboard: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 50,
    height: 50,
    borderRadius: 25,
    backgroundColor: colors.panelSoft,
  },
  sign: { color: colors.white, fontSize: 22 },
  talk: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    height: 54,
    borderRadius: 27,
    backgroundColor: colors.gold,
    cursor: 'pointer',
    userSelect: 'none',
  },
  talkText: { color: colors.white, fontSize: 17, fontWeight: '700', userSelect: 'none' },
  pressed: { opacity: 0.6 },
})
