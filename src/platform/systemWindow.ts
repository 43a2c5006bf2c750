import { pause } from '@/lib/pause'
import { device } from './device'

// An iPhone opens one window at a time, and its pickers and its share sheet are windows too. One that comes while
// another still fades away is lost, and never answers.

/** After this time a window has faded away. */
export const GONE_AFTER_MS = 500

let fading: Promise<unknown> = Promise.resolve()

/** Call this when a window begins to close. */
export function startFading(): void {
  fading = pause(GONE_AFTER_MS)
}

/**
 * Opens a picker or the share sheet once the window before it is gone. It answers while it still closes: its answer is
 * held back until then, since a window may follow from it.
 */
export async function systemWindow<T>(open: () => Promise<T>): Promise<T> {
  if (device.os !== 'ios') return open()
  await fading
  return open().finally(() => pause(GONE_AFTER_MS))
}
