import { Alert } from 'react-native'
import type { Dialogs } from './contract'

export const dialogs: Dialogs = {
  show: ({ title, message, buttons = [{ text: '好' }], dismissable = true }) =>
    new Promise((resolve) => {
      Alert.alert(
        title,
        message,
        buttons.map((button, index) => ({ text: button.text, style: button.style, onPress: () => resolve(index) })),
        { cancelable: dismissable, onDismiss: () => resolve(-1) },
      )
    }),
}
