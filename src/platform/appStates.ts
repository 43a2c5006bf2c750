import { AppState } from 'react-native'
import type { AppStateName, AppStates } from './contract'

const nameOf = (state: string | null): AppStateName =>
  state === 'background' || state === 'inactive' ? state : 'active'

const YEAR_MS = 365 * 86_400_000

/**
 * The engine keeps the time zone of the dates that it has looked up, and notices a journey only at one that it hasn't.
 * So it is asked for a few that nobody needs. This listener is the first, and the others count with the new zone.
 */
AppState.addEventListener('change', (state) => {
  if (state !== 'active') return
  for (let tries = 0; tries < 8; tries++) new Date(Date.now() + Math.random() * 9 * YEAR_MS).getHours()
})

export const appStates: AppStates = {
  current: () => nameOf(AppState.currentState),
  onChange: (listener) => {
    const subscription = AppState.addEventListener('change', (state) => listener(nameOf(state)))
    return () => subscription.remove()
  },
}
