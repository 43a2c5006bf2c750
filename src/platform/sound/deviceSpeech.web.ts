import type { DeviceSpeech } from './contract'

export const deviceSpeech: DeviceSpeech = {
  speak: (text, { language, pitch, rate }) => {
    // A page that was not touched yet may not speak and would say so in the console.
    if (typeof speechSynthesis === 'undefined' || !navigator.userActivation?.hasBeenActive) return
    speechSynthesis.speak(Object.assign(new SpeechSynthesisUtterance(text), { lang: language, pitch, rate }))
  },
  stop: () => {
    if (typeof speechSynthesis !== 'undefined') speechSynthesis.cancel()
  },
}
