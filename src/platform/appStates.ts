import { AppState } from 'react-native'
import type { AppStateName, AppStates } from './contract'

const nameOf = (state: string | null): AppStateName =>
  state === 'background' || state === 'inactive' ? state : 'active'

export const appStates: AppStates = {
  current: () => nameOf(AppState.currentState),
  onChange: (listener) => {
    const subscription = AppState.addEventListener('change', (state) => listener(nameOf(state)))
    return () => subscription.remove()
  },
}
