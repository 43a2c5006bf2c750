import type { Haptics } from './contract'

// The phone's patterns begin with a wait, the browser's with a vibration.
// A page that was not touched yet may not vibrate and would say so in the console.
const vibrate = (pattern: number[]) => {
  if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.([0, ...pattern])
}

export const haptics: Haptics = {
  vibrate,
  stop: () => vibrate([]),
  tap: () => vibrate([0, 10]),
  notice: () => vibrate([0, 20, 60, 20]),
}
