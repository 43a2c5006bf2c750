import { type ReactNode, useEffect, useMemo } from 'react'
import { Animated } from 'react-native'
import { useAnimatedValue } from '@/components/basic/animation'
import { nativeDriver } from '@/platform/views/driver'

/** Around the mascot: each new `bounceKey` above 0 lets it spring a little larger, as a touched thing does. */
export function Bounce({ bounceKey, children }: { bounceKey: number; children: ReactNode }) {
  const bounce = useAnimatedValue()
  useEffect(() => {
    if (bounceKey === 0) return
    bounce.setValue(0)
    Animated.spring(bounce, { toValue: 1, friction: 4, tension: 120, useNativeDriver: nativeDriver }).start(
      ({ finished }) => finished && bounce.setValue(0),
    )
  }, [bounce, bounceKey])

  const grown = useMemo(
    () => ({ transform: [{ scale: bounce.interpolate({ inputRange: [0, 1], outputRange: [1, 1.06] }) }] }),
    [bounce],
  )
  return <Animated.View style={grown}>{children}</Animated.View>
}
