import { AccessibilityInfo } from 'react-native'
import type { ReduceMotion } from './contract'

export const reduceMotion: ReduceMotion = {
  current: () => AccessibilityInfo.isReduceMotionEnabled(),
  onChange: (listener) => {
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', listener)
    return () => subscription.remove()
  },
}
