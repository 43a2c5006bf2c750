import * as Speech from 'expo-speech'
import type { DeviceSpeech } from './contract'

export const deviceSpeech = {
  speak: (text, options) => Speech.speak(text, options),
  stop: () => void Speech.stop().catch(() => {}),
} satisfies DeviceSpeech
