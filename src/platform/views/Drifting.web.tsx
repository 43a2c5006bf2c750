import { useLayoutEffect, useRef } from 'react'
import { View } from 'react-native'
import type { DriftingProps, Pose } from './contract'

const keyframeOf = ({ at, opacity = 1, y = 0, scale = 1, turn = 0 }: Pose): Keyframe => ({
  offset: at,
  opacity,
  transform: `translateY(${y}px) scale(${scale}) rotate(${turn}deg)`,
})

/** In a browser the framework draws a moving view again for every frame. The browser's own animations need no script. */
export function Drifting({ poses, ms, loop = false, playing, style, children }: DriftingProps) {
  const view = useRef<View>(null)
  useLayoutEffect(() => {
    const element = view.current as unknown as HTMLElement
    const iterations = loop ? Number.POSITIVE_INFINITY : 1
    const drift = element.animate(poses.map(keyframeOf), { duration: ms, iterations, fill: 'both' })
    if (!playing) drift.pause()
    return () => drift.cancel()
  }, [poses, ms, loop, playing])
  return (
    <View ref={view} style={style}>
      {children}
    </View>
  )
}
