/*
 * Treats a hidden page as background and any other as active, telling listeners at each change of
 * visibility; "inactive" never occurs here.
 */
import type { AppStates } from './contract'

const current = () => (document.visibilityState === 'hidden' ? 'background' : 'active')

export const appStates: AppStates = {
  current,
  onChange: (listener) => {
    const changed = () => listener(current())
    document.addEventListener('visibilitychange', changed)
    return () => document.removeEventListener('visibilitychange', changed)
  },
}
