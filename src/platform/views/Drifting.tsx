import { useEffect, useMemo, useState } from 'react'
import { Animated, Easing } from 'react-native'
import type { DriftingProps, Pose } from './contract'

function styleAlong(progress: Animated.Value, poses: readonly Pose[]) {
  const inputRange = poses.map(({ at }) => at)
  const along = (read: (pose: Pose) => number | string) =>
    progress.interpolate({ inputRange, outputRange: poses.map(read) as number[] })
  return {
    opacity: along(({ opacity = 1 }) => opacity),
    transform: [
      { translateY: along(({ y = 0 }) => y) },
      { scale: along(({ scale = 1 }) => scale) },
      { rotate: along(({ turn = 0 }) => `${turn}deg`) },
    ],
  }
}

/** A view that moves through its poses without the script: a loop of one single move repeats on the driver. */
export function Drifting({ poses, ms, loop = false, playing, style, children }: DriftingProps) {
  const [progress] = useState(() => new Animated.Value(0))
  const posed = useMemo(() => styleAlong(progress, poses), [progress, poses])
  // biome-ignore lint/correctness/useExhaustiveDependencies: new poses begin at their start
  useEffect(() => {
    if (!playing) return
    const move = Animated.timing(progress, { toValue: 1, duration: ms, easing: Easing.linear, useNativeDriver: true })
    const drift = loop ? Animated.loop(move) : move
    drift.start()
    return () => {
      drift.stop()
      progress.setValue(0)
    }
  }, [progress, poses, ms, loop, playing])
  return <Animated.View style={[style, posed]}>{children}</Animated.View>
}
