import { Animated, StyleSheet, Text, View } from 'react-native'
import { led } from '@/constants/theme'

interface Props {
  pickupNo: string
  line: string
  stageIndex: number
  /** The number blinks while the meal waits. */
  calling: boolean
  pulse: Animated.Value
}

const DOTS = Array.from({ length: 12 }, (_dot, index) => index)

/**
 * The number that is called, as on the board in the restaurant. Android keeps what a view was animated to, and ignores a
 * plain opacity afterwards: whatever stops blinking needs a new `key`.
 */
export function LedBox({ pickupNo, line, stageIndex, calling, pulse }: Props) {
  return (
    <View style={styles.box}>
      <View key={stageIndex} style={styles.dots}>
        {DOTS.map((dot) => (
          <Animated.View key={dot} style={[styles.dot, { opacity: (dot + stageIndex) % 2 ? pulse : 0.25 }]} />
        ))}
      </View>
      <Animated.Text
        key={String(calling)}
        allowFontScaling={false}
        numberOfLines={1}
        accessibilityLabel={`取餐号 ${pickupNo}`}
        style={[styles.number, calling && { opacity: pulse }]}
      >
        {pickupNo || '– –'}
      </Animated.Text>
      <Text style={styles.line}>{line}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  box: {
    alignItems: 'center',
    paddingTop: 18,
    paddingBottom: 20,
    paddingHorizontal: 16,
    borderRadius: 20,
    borderWidth: 2,
    borderColor: led.amberDeep,
    backgroundColor: led.bg,
  },
  dots: { flexDirection: 'row', gap: 10 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: led.amber },
  number: {
    marginVertical: 4,
    // The glow ends where the text's own box ends.
    paddingHorizontal: 24,
    color: led.amber,
    fontSize: 84,
    lineHeight: 100,
    fontWeight: '800',
    fontVariant: ['tabular-nums'],
    letterSpacing: 4,
    ...led.glow,
  },
  line: { color: led.amberDeep, fontSize: 16, lineHeight: 22, textAlign: 'center' },
})
