import { StyleSheet, Text, View } from 'react-native'
import type { Chat } from '@/companion/turn/chat/chat'
import { RecWave } from '@/components/talk/RecWave'
import { dark, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'

/** Lies over the screen while the user speaks; touches go through to the talk bar. */
export function RecordingOverlay({ chat }: { chat: Chat }) {
  const hearing = useStore(chat.state, ({ indicator }) => indicator === 'hearing')
  if (!hearing) return null
  return (
    <View style={[StyleSheet.absoluteFill, styles.layer]}>
      <View style={styles.bubble}>
        <RecWave color={dark.white} />
        <Text style={styles.text}>在听…说完松开</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  layer: {
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(10,31,21,0.28)',
    pointerEvents: 'none',
  },
  bubble: {
    alignItems: 'center',
    gap: 16,
    paddingHorizontal: 36,
    paddingTop: 30,
    paddingBottom: 22,
    borderRadius: radii.xl,
    // Darker than the user's own bubbles, over which it may lie.
    backgroundColor: dark.darkBg,
  },
  text: { color: dark.white, fontSize: 15 },
})
