import type { DeviceSpeech } from './contract'

export const deviceSpeech = {
  speak: (text, { language, pitch, rate }) => {
    if (typeof speechSynthesis === 'undefined') return
    speechSynthesis.speak(Object.assign(new SpeechSynthesisUtterance(text), { lang: language, pitch, rate }))
  },
  stop: () => {
    if (typeof speechSynthesis !== 'undefined') speechSynthesis.cancel()
  },
} satisfies DeviceSpeech
