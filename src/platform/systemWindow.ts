import { pause } from '@/lib/pause'
import { createStore } from '@/lib/store'
import { device } from './device'

// An iPhone opens one window at a time, and its pickers and its share sheet are windows too. One that comes while
// another still fades away is lost, and never answers.

/** After this time a window has faded away. */
export const GONE_AFTER_MS = 500

let fading: Promise<void> | null = null

/** Call this when a window begins to close. */
export function startFading(): void {
  const mine = pause(GONE_AFTER_MS).then(() => {
    if (fading === mine) fading = null
  })
  fading = mine
}

/**
 * A picker or the share sheet stands above the app's windows. Where someone backs out of the app to which a text was to
 * go, the share sheet never tells of its end; so whoever opens or touches a window has left it, too.
 */
export const covered = createStore(false)

/**
 * Opens a picker or the share sheet once all windows before it are gone, also one that closes meanwhile. It answers
 * while it still closes: its answer is held back until then, since a window may follow from it.
 */
export async function systemWindow<T>(open: () => Promise<T>): Promise<T> {
  if (device.os !== 'ios') return open()
  while (fading) await fading
  covered.set(true)
  try {
    return await open()
  } finally {
    await pause(GONE_AFTER_MS)
    covered.set(false)
  }
}
