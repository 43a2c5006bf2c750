import { useMemo, useRef } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import { easeOut, to, useAnimatedValue } from '@/components/basic/animation'

const FIT_MS = 200

/** Scales the mascot down while cards or the keyboard take its room, without laying it out anew. */
export function useFit(height: number) {
  const scale = useAnimatedValue(1)
  const measured = useRef(false)
  return {
    fitted: useMemo(() => ({ transform: [{ scale }] }), [scale]),
    onLayout({ nativeEvent: { layout } }: LayoutChangeEvent) {
      // A covered screen has no size.
      if (!layout.width) return
      const fit = Math.min(1, layout.height / height)
      if (measured.current) to(scale, fit, FIT_MS, easeOut).start()
      else scale.setValue(fit)
      measured.current = true
    },
  }
}
