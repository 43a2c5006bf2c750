import { vi } from 'vitest'
import { appStates } from '@/platform/appStates'
import type { AppStateName } from '@/platform/contract'

/** Gives a function that leaves the app for a while. The phone stops the timers meanwhile. */
export function leavableApp(): (ms: number) => void {
  let moveApp = (_state: AppStateName) => {}
  vi.spyOn(appStates, 'onChange').mockImplementation((listener) => {
    moveApp = listener
    return () => {}
  })
  return (ms) => {
    moveApp('background')
    vi.setSystemTime(Date.now() + ms)
    moveApp('active')
  }
}
