/*
 * Draws the mascot at rest: one still frame, moved by a slow breath and broken by short blinks.
 * The frames for listening and thinking are shown as they are, while any other face falls back to
 * the idle frame and its blink. Both movements stop when `shown` turns false.
 */
import { useEffect, useMemo, useState } from 'react'
import { Animated } from 'react-native'
import type { FaceName } from '@/companion/mascot/stageFace'
import { repeat, to, useAnimatedValue, wave } from '@/components/basic/animation'
import { FrameStack } from '@/components/mascot/FrameStack'
import { frameBox, STILL_FRAMES } from './pictures'

const BREATH_MS = 1700
const BLINK_MS = 140
const untilBlink = () => 2600 + Math.random() * 2600

interface Props {
  face: FaceName
  width: number
  height: number
  /** False while nobody can see it: then it neither breathes nor blinks. */
  shown: boolean
}

/** Lies under everything else, so that whatever fades or fails above it leaves a camel standing. */
export function StillCamel({ face, width, height, shown }: Props) {
  const blinking = useBlink(shown)
  const breath = useAnimatedValue()
  useEffect(() => {
    if (shown) return repeat(to(breath, 1, BREATH_MS, wave), to(breath, 0, BREATH_MS, wave))
  }, [breath, shown])

  const placed = useMemo(() => {
    const box = frameBox(width, height)
    const upTo = (from: number, full: number) => breath.interpolate({ inputRange: [0, 1], outputRange: [from, full] })
    // On a stage 1000 high the box is 954 high, so a full breath lifts it by about 3.8 and
    // stretches it by 1%, measured from its lower edge.
    const transform = [{ translateY: upTo(0, -0.004 * box.height) }, { scaleY: upTo(1, 1.01) }]
    return { ...box, transformOrigin: 'bottom', transform }
  }, [breath, width, height])

  const resting = blinking ? 'blink' : 'idle'
  return (
    <Animated.View style={placed}>
      <FrameStack pictures={STILL_FRAMES} shown={face === 'listen' || face === 'think' ? face : resting} />
    </Animated.View>
  )
}

/**
 * Each flip of `closed` runs the effect again and so sets the next timer: 2600 to 5200 ms open,
 * then 140 ms closed. The cleanup drops a timer that still waits.
 */
function useBlink(shown: boolean): boolean {
  const [closed, setClosed] = useState(false)
  useEffect(() => {
    if (!shown) return
    const timer = setTimeout(() => setClosed(!closed), closed ? BLINK_MS : untilBlink())
    return () => clearTimeout(timer)
  }, [shown, closed])
  return closed
}
