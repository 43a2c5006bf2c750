import { AccessibilityInfo } from 'react-native'
import type { ScreenReader } from './contract'

export const screenReader: ScreenReader = {
  read: (text) => AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true }),
}
