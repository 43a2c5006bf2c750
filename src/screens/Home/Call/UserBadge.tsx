import { Animated, StyleSheet, Text, View } from 'react-native'
import type { Indicator } from '@/companion/turn/talkStates'
import { Icon } from '@/components/basic/Icon'
import { dark, radii } from '@/constants/theme'
import { useSwing } from './useSwing'

const WAVE_MS = 240
const LOWEST = 4
const HEIGHTS = [0.6, 1, 0.8, 0.5].map((share) => LOWEST + 12 * share)

const LABELS: Partial<Record<Indicator, string>> = { hearing: '你在说话', thinking: '岚禾想着' }

/** The user's own small tile, as in a video call. */
export const UserBadge = ({ indicator }: { indicator: Indicator }) => (
  <View style={styles.tile}>
    <View style={styles.sign}>
      {indicator === 'hearing' ? (
        <Bars />
      ) : indicator === 'thinking' ? (
        <Text style={styles.sent}>已发送 ✓</Text>
      ) : (
        <Icon name="microphone" size={24} color={dark.white} />
      )}
    </View>
    <Text style={styles.label}>{LABELS[indicator] ?? '你'}</Text>
  </View>
)

function Bars() {
  const swing = useSwing(WAVE_MS)
  return HEIGHTS.map((height) => {
    const scaleY = swing.interpolate({ inputRange: [0, 1], outputRange: [LOWEST / height, 1] })
    return <Animated.View key={height} style={[styles.bar, { height, transform: [{ scaleY }] }]} />
  })
}

const styles = StyleSheet.create({
  tile: {
    alignItems: 'center',
    gap: 6,
    minWidth: 68,
    paddingVertical: 12,
    borderRadius: radii.md,
    backgroundColor: dark.panel,
    pointerEvents: 'none',
  },
  sign: { flexDirection: 'row', alignItems: 'center', gap: 3, height: 24 },
  bar: { width: 4, borderRadius: 2, backgroundColor: dark.success },
  sent: { color: dark.success, fontSize: 12, fontWeight: '600' },
  label: { color: dark.muted, fontSize: 12 },
})
