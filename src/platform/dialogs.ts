import { Alert } from 'react-native'
import { createChain } from '@/lib/chain'
import { appStates } from './appStates'
import type { Dialogs } from './contract'

// On Android a dialog raised in the background is lost and never settles, and a second one dismisses the first.
const inTurn = createChain()

function untilActive(): Promise<void> {
  return new Promise((resolve) => {
    if (appStates.current() === 'active') return resolve()
    const stop = appStates.onChange((state) => {
      if (state !== 'active') return
      stop()
      resolve()
    })
  })
}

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
