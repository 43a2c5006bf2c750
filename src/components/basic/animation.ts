import { useState } from 'react'
import { Animated, Easing } from 'react-native'
import { nativeDriver } from '@/platform/views/driver'

type Ease = (time: number) => number
export const easeOut: Ease = Easing.out(Easing.quad)
export const easeInOut: Ease = Easing.inOut(Easing.quad)
export const wave: Ease = Easing.inOut(Easing.sin)

/** The framework has this too, but not in the browser. */
export const useAnimatedValue = (start = 0) => useState(() => new Animated.Value(start))[0]

/** One move of a value. */
export const to = (value: Animated.Value, toValue: number, duration: number, easing?: Ease) =>
  Animated.timing(value, { toValue, duration, easing, useNativeDriver: nativeDriver })

/** Moves in turn without end, beginning where the values stand. Gives the function that ends them. */
export function repeat(...moves: Animated.CompositeAnimation[]): () => void {
  const loop = Animated.loop(Animated.sequence(moves), { resetBeforeIteration: false })
  loop.start()
  return () => loop.stop()
}
