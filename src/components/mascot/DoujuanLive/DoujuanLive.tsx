import { type ReactNode, useMemo } from 'react'
import { Animated, Image, type Insets, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { breathing, type MascotState } from '@/companion/mascot/mascotRules'
import { Pressable } from '@/components/basic/Pressable'
import { useReduceMotion } from '@/components/basic/useReduceMotion'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { DoujuanBubble } from '@/components/mascot/DoujuanBubble'
import { Dots, Pen, Sparkles, Zzz } from './effects'
import { Face } from './Face'
import { type MotionValues, useMotion } from './motion'
import { HEADS, LAYERS, WHOLE } from './pictures'
import { Wear } from './Wear'

interface Props {
  state?: MascotState
  /** Height; the width follows. `width` and `height` override their side. */
  size?: number
  width?: number
  height?: number
  /** How loud the user speaks, 0 to 1: the mascot leans in while it listens. */
  level?: number
  bubble?: string
  /** `onPress` when absent. */
  onBubblePress?: () => void
  onPress?: () => void
  onLongPress?: () => void
  /** On the ground below it. */
  shadow?: boolean
  style?: StyleProp<ViewStyle>
  /** A face of the caller's own, which the body's motion carries. */
  children?: ReactNode
  accessibilityLabel?: string
  hitSlop?: Insets
  /** Unlocked things it wears. */
  wear?: readonly string[]
  /** It dances when it becomes happy. */
  dance?: boolean
  /** Breathes deeper and hops now and then. */
  lively?: boolean
  /** Each new record turns it for a moment towards a point, from -1 (left) to 1 (right). */
  gaze?: { x: number }
  /** Each new number above 0 plays the gesture once; the whisper needs `layered`. */
  whisperKey?: number
  wobbleKey?: number
  /** Drawn in layers, so that its neck can stretch. */
  layered?: boolean
}

/** The little camel 豆卷, alive: wherever the app shows it, it is drawn by this view. */
export function DoujuanLive({
  state = 'idle',
  size = 120,
  width: w = Math.round((size * 2) / 3),
  height: h = size,
  level = 0,
  bubble,
  onPress,
  onBubblePress = onPress,
  onLongPress,
  shadow = true,
  style,
  children,
  accessibilityLabel = '豆卷',
  hitSlop,
  wear = [],
  dance = false,
  lively = false,
  gaze,
  whisperKey = 0,
  wobbleKey = 0,
  layered = false,
}: Props) {
  const reduced = useReduceMotion()
  const shown = useScreenShown()
  const { values, sparkles } = useMotion({
    state,
    level,
    dance,
    lively,
    gaze,
    wobbleKey,
    whisperKey,
    reduced,
    shown,
  })
  const depth = (breathing(reduced).scale - 1) * (lively && !reduced ? 2 : 1)
  const energetic = state === 'energetic'
  const dancing = dance && state === 'happy'
  const placed = useMemo(
    () => placeBody(values, { w, h, depth, energetic, dancing }),
    [values, w, h, depth, energetic, dancing],
  )
  const neck = useMemo(() => stretchNeck(values, h), [values, h])
  const head = useMemo(() => moveHead(values, w, h), [values, w, h])
  const ground = useMemo(
    () => ({ transform: [{ scaleX: values.jump.interpolate({ inputRange: [0, 1], outputRange: [1, 0.7] }) }] }),
    [values],
  )

  const worn = wear.length > 0 && <Wear items={wear} w={w} h={h} />
  const figure = (
    <>
      {shadow && (
        <Animated.View
          style={[
            styles.ground,
            { left: 0.18 * w, width: 0.64 * w, height: Math.max(4, 0.035 * h), bottom: -0.01 * h },
            ground,
          ]}
        />
      )}
      <Animated.View style={[styles.full, placed]}>
        {children ? (
          <>
            {children}
            {worn}
          </>
        ) : layered ? (
          <>
            <Layer source={LAYERS.body} />
            <Animated.View style={[styles.full, neck]}>
              <Layer source={LAYERS.neck} />
            </Animated.View>
            <Animated.View style={[styles.full, head]}>
              <Face pictures={HEADS} state={state} shown={shown} />
              {worn}
            </Animated.View>
          </>
        ) : (
          <>
            <Face pictures={WHOLE} state={state} shown={shown} />
            {worn}
          </>
        )}
      </Animated.View>
      <View aria-hidden style={styles.effects}>
        {sparkles > 0 && !reduced && <Sparkles key={sparkles} s={h} />}
        {shown && state === 'writing' && <Pen s={h} />}
        {shown && state === 'sleepy' && !reduced && <Zzz s={h} />}
        {shown && state === 'thinking' && <Dots s={h} />}
      </View>
    </>
  )

  const box = { width: w, height: h }
  return (
    // With a bubble the mascot stands below the bubble's tail.
    <View style={[styles.outer, bubble !== undefined && styles.withBubble, style]}>
      {bubble ? <DoujuanBubble text={bubble} onPress={onBubblePress} /> : null}
      {onPress || onLongPress ? (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={accessibilityLabel}
          hitSlop={hitSlop}
          delayLongPress={450}
          onPress={onPress}
          onLongPress={onLongPress}
          style={[box, children ? styles.through : null]}
        >
          {figure}
        </Pressable>
      ) : (
        <View style={[box, children ? styles.through : styles.untouched]}>{figure}</View>
      )}
    </View>
  )
}

const Layer = ({ source }: { source: number }) => (
  <Image source={source} resizeMode="contain" resizeMethod="resize" fadeDuration={0} style={styles.picture} />
)

const DEGREES = { inputRange: [-360, 360], outputRange: ['-360deg', '360deg'] }

interface Place {
  w: number
  h: number
  depth: number
  energetic: boolean
  dancing: boolean
}

/** Where the body stands: it leans, turns and breathes about the middle of its feet. */
function placeBody(values: MotionValues, { w, h, depth, energetic, dancing }: Place) {
  const { breath, tilt, wiggle, glance, droop, hop, jump, wobble } = values
  const times = (value: Animated.Value, factor: number) =>
    value.interpolate({ inputRange: [-1, 1], outputRange: [-factor, factor] })
  const sum = (...parts: Animated.AnimatedInterpolation<number>[]) =>
    parts.reduce((all, part) => Animated.add(all, part))
  const stretched = (by: number) => breath.interpolate({ inputRange: [0, 1], outputRange: [1, 1 + by] })
  const turn = sum(
    tilt.interpolate({ inputRange: [-1, 0, 1], outputRange: [-5, 0, 2.5] }),
    times(glance, 2.5),
    times(wiggle, dancing ? 8 : 1.2),
    times(wobble, 7),
  )
  return {
    transform: [
      { translateY: sum(times(jump, -0.1 * h), times(hop, (energetic ? -0.05 : -0.025) * h), times(droop, 0.03 * h)) },
      { translateX: sum(times(glance, 0.03 * w), times(wobble, 0.08 * w)) },
      ...about(0, h / 2, [
        { rotate: turn.interpolate(DEGREES) },
        { scaleY: stretched(depth) },
        { scaleX: stretched(0.35 * depth) },
      ]),
    ],
  }
}

/** A phone can't skew a view; at these few degrees a turn leans the neck just as well. */
const stretchNeck = ({ whisper }: MotionValues, h: number) => ({
  transform: about(0, -0.127 * h, [
    { rotate: whisper.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '4deg'] }) },
    { scaleY: whisper.interpolate({ inputRange: [0, 1], outputRange: [1, 1.62] }) },
  ]),
})

const moveHead = ({ whisper }: MotionValues, w: number, h: number) => ({
  transform: [
    { translateX: whisper.interpolate({ inputRange: [0, 1], outputRange: [0, 0.015 * h] }) },
    { translateY: whisper.interpolate({ inputRange: [0, 1], outputRange: [0, -0.085 * h] }) },
    ...about(0.01 * w, -0.264 * h, [
      { rotate: whisper.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '-6deg'] }) },
      { scale: whisper.interpolate({ inputRange: [0, 1], outputRange: [1, 1.12] }) },
    ]),
  ],
})

/** Turns and scales about a point, given from the middle of the view. */
const about = <Step,>(x: number, y: number, steps: Step[]) => [
  { translateX: x },
  { translateY: y },
  ...steps,
  { translateY: -y },
  { translateX: -x },
]

const fill = { position: 'absolute', left: 0, top: 0, width: '100%', height: '100%' } as const
const styles = StyleSheet.create({
  outer: { alignItems: 'center' },
  withBubble: { alignItems: 'flex-end' },
  through: { pointerEvents: 'box-none' },
  untouched: { pointerEvents: 'none' },
  full: { ...fill, pointerEvents: 'box-none' },
  effects: { ...fill, pointerEvents: 'none' },
  picture: fill,
  ground: { position: 'absolute', borderRadius: '50%', backgroundColor: 'rgba(140, 127, 106, 0.16)' },
})
