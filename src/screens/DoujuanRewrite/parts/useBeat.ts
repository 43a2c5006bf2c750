import { useEffect } from 'react'
import { type Animated, Easing } from 'react-native'
import { easeOut, repeat, to, useAnimatedValue } from '@/components/basic/animation'
import { useReduceMotion } from '@/components/basic/useReduceMotion'
import { useScreenShown } from '@/components/basic/useScreenShown'

/** Goes from 0 to 1 and back while the companion works, `ms` each way; rests at 0. */
export function useBeat(working: boolean, ms: number): Animated.Value {
  const beat = useAnimatedValue()
  const reduced = useReduceMotion()
  const moving = useScreenShown() && working && !reduced
  useEffect(() => {
    if (!moving) return
    const stop = repeat(to(beat, 1, ms, easeOut), to(beat, 0, ms, Easing.in(Easing.quad)))
    return () => {
      stop()
      beat.setValue(0)
    }
  }, [moving, beat, ms])
  return beat
}
