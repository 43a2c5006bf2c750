import { useEffect } from 'react'
import type { Animated } from 'react-native'
import { repeat, to, useAnimatedValue, wave } from '@/components/basic/animation'
import { useReduceMotion } from '@/components/basic/useReduceMotion'

/** Goes from 0 to 1 and back, `ms` each way, while the view is shown. */
export function useSwing(ms: number): Animated.Value {
  const swing = useAnimatedValue()
  const still = useReduceMotion()
  useEffect(() => (still ? undefined : repeat(to(swing, 1, ms, wave), to(swing, 0, ms, wave))), [swing, ms, still])
  return swing
}
