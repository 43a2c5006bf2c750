import type { GestureResponderEvent } from 'react-native'

/** When a finger is lifted, a browser clicks on whatever lies under it by then, also on a screen just opened. */
export function withoutClick(lifted: GestureResponderEvent): void {
  if (lifted.cancelable) lifted.preventDefault()
}
