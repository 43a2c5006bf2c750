import { Keyboard } from 'react-native'
import type { Keyboards } from './contract'

export const keyboards: Keyboards = {
  onShown: (listener) => {
    const subscription = Keyboard.addListener('keyboardDidShow', (event) => {
      const top = event.endCoordinates?.screenY
      if (top) listener(top)
    })
    return () => subscription.remove()
  },
  onHidden: (listener) => {
    const subscription = Keyboard.addListener('keyboardDidHide', listener)
    return () => subscription.remove()
  },
  typeIn: (field) => {
    // Android's back key leaves the focus in the field, and there a second `focus()` does nothing.
    if (!Keyboard.isVisible()) field?.blur()
    field?.focus()
  },
  dismiss: () => Keyboard.dismiss(),
}
