import * as Native from 'expo-haptics'
import { Vibration } from 'react-native'
import type { Haptics } from './contract'

const TAPS = {
  light: Native.ImpactFeedbackStyle.Light,
  medium: Native.ImpactFeedbackStyle.Medium,
  heavy: Native.ImpactFeedbackStyle.Heavy,
}
const NOTICES = {
  success: Native.NotificationFeedbackType.Success,
  warning: Native.NotificationFeedbackType.Warning,
  error: Native.NotificationFeedbackType.Error,
}

export const haptics: Haptics = {
  vibrate: (pattern) => Vibration.vibrate(pattern),
  stop: () => Vibration.cancel(),
  tap: (strength) => void Native.impactAsync(TAPS[strength]).catch(() => {}),
  notice: (kind) => void Native.notificationAsync(NOTICES[kind]).catch(() => {}),
}
