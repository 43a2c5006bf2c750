import { Alert } from 'react-native'
import { createChain } from '@/lib/chain'
import type { Dialogs } from './contract'
import { untilActive } from './untilActive'

// On Android a dialog raised in the background is lost and never settles, and a second one dismisses the first.
const inTurn = createChain()

const alert: Dialogs['show'] = ({ title, message, buttons = [{ text: '好' }], dismissable = true }) =>
  new Promise((resolve) => {
    Alert.alert(
      title,
      message,
      buttons.map((button, index) => ({ text: button.text, style: button.style, onPress: () => resolve(index) })),
      { cancelable: dismissable, onDismiss: () => resolve(-1) },
    )
  })

export const dialogs: Dialogs = {
  show: (dialog) =>
    inTurn(async () => {
      await untilActive()
      return alert(dialog)
    }),
}
