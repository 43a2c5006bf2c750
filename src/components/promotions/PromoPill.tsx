import { useEffect } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { easeInOut, repeat, to, useAnimatedValue } from '@/components/basic/animation'
import { BarPill } from '@/components/basic/BarPill'
import { Icon } from '@/components/basic/Icon'
import { useReduceMotion } from '@/components/basic/useReduceMotion'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { led } from '@/constants/theme'

interface Props {
  night: boolean
  /** Draws the eye to itself. */
  beckons: boolean
  onPress: () => void
}

/** The hand under the pill is pressed too. */
const TOUCH_MARGIN = { top: 8, left: 8, right: 8, bottom: 26 }
const CYCLE_MS = 1300

export function PromoPill({ night, beckons, onPress }: Props) {
  return (
    <BarPill
      icon="gift-outline"
      word="活动"
      accessibilityLabel="看活动"
      night={night}
      hitSlop={TOUCH_MARGIN}
      onPress={onPress}
    >
      {beckons && <Cues night={night} />}
    </BarPill>
  )
}

/** A ring that widens, a dot, and a hand that taps. */
function Cues({ night }: { night: boolean }) {
  const cycle = useAnimatedValue()
  const shown = useScreenShown()
  const calm = useReduceMotion()
  useEffect(() => {
    cycle.setValue(0)
    return shown && !calm ? repeat(to(cycle, 1, CYCLE_MS, easeInOut), to(cycle, 0, 0)) : undefined
  }, [shown, calm, cycle])

  const along = (inputRange: number[], outputRange: number[]) => cycle.interpolate({ inputRange, outputRange })
  const tap = (rest: number, top: number) => along([0, 0.3, 0.6, 1], [rest, top, rest, rest])
  const ring = {
    opacity: along([0, 0.35, 1], [0, 0.75, 0]),
    transform: [{ scaleX: along([0, 1], [1, 1.3]) }, { scaleY: along([0, 1], [1, 1.7]) }],
  }
  return (
    <>
      <Animated.View style={[StyleSheet.absoluteFill, styles.ring, ring]} />
      <View style={styles.dot} />
      <Animated.View style={[styles.hand, { transform: [{ translateY: tap(0, -7) }, { scale: tap(1, 0.86) }] }]}>
        <Icon name="hand-pointing-up" size={18} color={night ? '#F3DFA9' : '#A9792F'} />
      </Animated.View>
    </>
  )
}

const styles = StyleSheet.create({
  ring: { borderRadius: 15, borderWidth: 2, borderColor: led.amberDeep, pointerEvents: 'none' },
  dot: {
    position: 'absolute',
    top: -3,
    right: -1,
    width: 9,
    height: 9,
    borderRadius: 5,
    backgroundColor: led.amberDeep,
  },
  // Its fingertip lies on the pill, so that it stays clear of the words below. A phone counts a `top` in percent from the
  // room that the pill is given, not from the pill.
  hand: { position: 'absolute', bottom: -11, left: 0, right: 0, alignItems: 'center' },
})
