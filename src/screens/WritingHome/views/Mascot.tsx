/*
 * Draws the mascot over its glow and a flat shadow, and hands taps and long presses to the stage.
 * The stage's stores drive its expression, while footing says where it stands. Two scales are
 * nested: the outer one fits glow, shadow and figure to the room there is, the inner one enlarges
 * the figure alone while talk is 'rec'.
 */
import { useEffect, useMemo } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { useAnimatedValue } from '@/components/basic/animation'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { useStore } from '@/lib/store'
import { nativeDriver } from '@/platform/views/driver'
import type { Stage } from '../stage/stage'
import { circle } from './stageStyles'
import { type Footing, LISTENING_SCALE } from './useFooting'

/** Diameters, in heights of the mascot. */
const GLOW = [1.25, 0.95, 0.68]

/** Scales a view of this height about its lower edge. */
const aboutFeet = (height: number, scale: Animated.Value) => [
  { translateY: height / 2 },
  { scale },
  { translateY: -height / 2 },
]

/** The mascot in its glow. It comes closer while the user speaks. */
export function Mascot({ stage, footing, night }: { stage: Stage; footing: Footing; night: boolean }) {
  const { size, floor, lifted, scale } = footing
  const { state, talk, pop, wobble } = useStore(stage.lines)
  const level = useStore(stage.level)
  const gaze = useStore(stage.gaze)

  const near = useAnimatedValue(1)
  const toValue = talk === 'rec' ? LISTENING_SCALE : 1
  // A spring started on near takes over from one still running, so a quick change of talk goes on
  // from the present size without a jump.
  useEffect(
    () => Animated.spring(near, { toValue, friction: 5, tension: 70, useNativeDriver: nativeDriver }).start(),
    [near, toValue],
  )
  // The lift stands before the scaling, so it moves by its full distance whatever the fit. At a
  // height of 200 and a scale of 0.5 the feet stay at 200 and the head comes down from 0 to 100.
  const fitted = useMemo(() => ({ transform: [...lifted.transform, ...aboutFeet(size, scale)] }), [lifted, size, scale])
  const neared = useMemo(() => ({ transform: aboutFeet(size, near) }), [size, near])

  // The rings go from large to small and lie over one another, so the light gathers in the middle.
  // By day their opacities are 0.16, 0.23 and 0.30, by night 0.03, 0.055 and 0.08.
  return (
    <Animated.View style={[styles.box, { top: floor - size, height: size }, fitted]}>
      {GLOW.map((across, ring) => (
        <View
          key={across}
          style={[styles.glow, circle(across * size), { opacity: night ? 0.03 + 0.025 * ring : 0.16 + 0.07 * ring }]}
        />
      ))}
      <View style={[styles.shadow, night && styles.nightShadow, circle(0.16 * size), { bottom: -0.05 * size }]} />
      <Animated.View style={neared}>
        <DoujuanLive
          lively
          layered
          shadow={false}
          size={size}
          state={state}
          level={level}
          gaze={gaze}
          whisperKey={pop}
          wobbleKey={wobble}
          accessibilityLabel="豆卷：点我面对面说话"
          onPress={stage.tapMascot}
          onLongPress={stage.holdMascot}
        />
      </Animated.View>
    </Animated.View>
  )
}

/**
 * The box is as wide as the stage, so it must let touches beside the mascot through to what lies
 * below.
 */
const styles = StyleSheet.create({
  box: {
    position: 'absolute',
    width: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'box-none',
  },
  glow: { position: 'absolute', backgroundColor: '#FFE3A1', pointerEvents: 'none' },
  shadow: {
    position: 'absolute',
    backgroundColor: 'rgba(110,80,40,0.16)',
    transform: [{ scaleX: 2.6 }, { scaleY: 0.3 }],
  },
  nightShadow: { backgroundColor: 'rgba(14,9,4,0.45)' },
})
