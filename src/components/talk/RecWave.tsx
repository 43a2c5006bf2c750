import { useEffect } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { repeat, to, useAnimatedValue } from '@/components/basic/animation'

const HEIGHTS = [8, 14, 20, 12, 26, 16, 10, 22, 30, 18, 12, 24, 15, 9, 19, 13, 8]
/** How far a bar stretches at the top of the pulse; the bars take turns. */
const STRETCH = [1.55, 0.5, 1.15]
const HALF_PULSE_MS = 430

/** Says that the microphone is listening. */
export function RecWave({ color }: { color: string }) {
  const pulse = useAnimatedValue()
  useEffect(() => repeat(to(pulse, 1, HALF_PULSE_MS), to(pulse, 0, HALF_PULSE_MS)), [pulse])

  return (
    <View style={styles.row}>
      {HEIGHTS.map((height, index) => {
        const scaleY = pulse.interpolate({ inputRange: [0, 1], outputRange: [1, STRETCH[index % 3] ?? 1] })
        const bar = { height, backgroundColor: color, transform: [{ scaleY }] }
        // biome-ignore lint/suspicious/noArrayIndexKey: the bars never change places
        return <Animated.View key={index} style={[styles.bar, bar]} />
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 3, height: 34 },
  bar: { width: 3, borderRadius: 1.5 },
})
