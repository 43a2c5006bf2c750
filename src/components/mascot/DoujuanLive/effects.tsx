import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { easeInOut, easeOut, repeat, to, useAnimatedValue } from '@/components/basic/animation'
import { Icon } from '@/components/basic/Icon'
import { cloth } from './cloth'

// Small things around the mascot. `s` is its height; each runs for as long as it is mounted.

const SPARKLES = [
  [-0.08, 0.06, 0.13],
  [0.86, 0.02, 0.11],
  [0.95, 0.3, 0.09],
  [-0.12, 0.34, 0.08],
] as const

/** One burst; a new key gives the next. */
export function Sparkles({ s }: { s: number }) {
  const [signs] = useState(() => SPARKLES.map(() => new Animated.Value(0)))
  useEffect(() => {
    const burst = Animated.stagger(
      110,
      signs.map((sign) => Animated.sequence([to(sign, 1, 520, easeOut), to(sign, 0, 380)])),
    )
    burst.start()
    return () => burst.stop()
  }, [signs])
  return SPARKLES.map(([left, top, size], index) => {
    const sign = signs[index]
    if (!sign) return null
    return (
      <Animated.Text
        key={left}
        allowFontScaling={false}
        style={[
          styles.sparkle,
          {
            left: left * 0.67 * s,
            top: top * s,
            fontSize: Math.max(10, size * s),
            opacity: sign,
            transform: [
              { translateY: sign.interpolate({ inputRange: [0, 1], outputRange: [4, -6] }) },
              { scale: sign.interpolate({ inputRange: [0, 1], outputRange: [0.4, 1.15] }) },
            ],
          },
        ]}
      >
        ✦
      </Animated.Text>
    )
  })
}

const LINES = [0.34, 0.28, 0.22]

/** A sheet of paper and the pen that fills it. */
export function Pen({ s }: { s: number }) {
  const swing = useAnimatedValue()
  useEffect(() => repeat(to(swing, 1, 260, easeInOut), to(swing, 0, 260, easeInOut)), [swing])
  const unit = 0.67 * s
  return (
    <View style={[styles.place, { left: 0.62 * unit, top: 0.62 * s }]}>
      <View style={[styles.sheet, { width: 0.5 * unit, height: 0.22 * s, gap: 0.03 * s }]}>
        {LINES.map((width) => (
          <View key={width} style={[styles.line, { width: width * unit }]} />
        ))}
      </View>
      <Animated.View
        style={[
          styles.place,
          {
            left: 0.18 * unit,
            top: -0.04 * s,
            transform: [
              { translateX: swing.interpolate({ inputRange: [0, 1], outputRange: [-0.08 * unit, 0.1 * unit] }) },
              { translateY: swing.interpolate({ inputRange: [0, 0.5, 1], outputRange: [0, -2, 1] }) },
              { rotate: swing.interpolate({ inputRange: [0, 1], outputRange: ['-8deg', '6deg'] }) },
            ],
          },
        ]}
      >
        <Icon name="fountain-pen-tip" size={Math.max(14, 0.16 * s)} color={cloth.ink} />
      </Animated.View>
    </View>
  )
}

export function Zzz({ s }: { s: number }) {
  const rise = useAnimatedValue()
  useEffect(() => {
    const loop = Animated.loop(to(rise, 1, 2600, easeOut))
    loop.start()
    return () => loop.stop()
  }, [rise])
  return (
    <Animated.Text
      allowFontScaling={false}
      style={[
        styles.z,
        {
          left: 0.5 * s,
          fontSize: Math.max(10, 0.1 * s),
          opacity: rise.interpolate({ inputRange: [0, 0.2, 0.8, 1], outputRange: [0, 1, 0.6, 0] }),
          transform: [
            { translateY: rise.interpolate({ inputRange: [0, 1], outputRange: [0.08 * s, -0.12 * s] }) },
            { translateX: rise.interpolate({ inputRange: [0, 1], outputRange: [0, 0.08 * s] }) },
          ],
        },
      ]}
    >
      z
    </Animated.Text>
  )
}

const DOTS = [0, 1, 2]

export function Dots({ s }: { s: number }) {
  const count = useAnimatedValue()
  useEffect(() => {
    const loop = Animated.loop(to(count, 3, 1200, Easing.linear))
    loop.start()
    return () => loop.stop()
  }, [count])
  const size = Math.max(4, 0.035 * s)
  return (
    <View style={[styles.dots, { left: 0.5 * s, top: -0.02 * s }]}>
      {DOTS.map((dot) => (
        <Animated.View
          key={dot}
          style={{
            width: size,
            height: size,
            borderRadius: size / 2,
            backgroundColor: cloth.brown,
            opacity: count.interpolate({
              inputRange: [dot, dot + 0.5, dot + 1],
              outputRange: [0.25, 1, 0.25],
              extrapolate: 'clamp',
            }),
          }}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  place: { position: 'absolute' },
  sparkle: { position: 'absolute', color: cloth.gold },
  sheet: {
    justifyContent: 'center',
    alignItems: 'center',
    borderRadius: 2,
    backgroundColor: cloth.paper,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: cloth.edge,
    transform: [{ rotate: '-6deg' }],
  },
  line: { height: 1, backgroundColor: cloth.ink },
  z: { position: 'absolute', top: 0, color: cloth.brown, fontWeight: '700' },
  dots: { position: 'absolute', flexDirection: 'row', gap: 3 },
})
