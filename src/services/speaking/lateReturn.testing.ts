import { vi } from 'vitest'
import { appStates } from '@/platform/appStates'
import type { AppStateName } from '@/platform/contract'

/** Gives a function that leaves the app for a while. The phone stops the timers meanwhile. */
export function leavableApp(): (ms: number) => void {
  const listeners = new Set<(state: AppStateName) => void>()
  vi.spyOn(appStates, 'onChange').mockImplementation((listener) => {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  })
  const moveApp = (state: AppStateName) => {
    for (const tell of [...listeners]) tell(state)
  }
  return (ms) => {
    moveApp('background')
    vi.setSystemTime(Date.now() + ms)
    moveApp('active')
  }
}
