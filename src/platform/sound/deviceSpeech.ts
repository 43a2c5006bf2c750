import * as Speech from 'expo-speech'
import type { DeviceSpeech } from './contract'

export const deviceSpeech: DeviceSpeech = {
  speak: (text, options) => Speech.speak(text, options),
  stop: () => void Speech.stop().catch(() => {}),
}
