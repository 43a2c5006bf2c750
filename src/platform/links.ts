import * as Linking from 'expo-linking'
import type { Links } from './contract'

export const links: Links = {
  initial: () => Linking.getInitialURL(),
  onLink: (listener) => {
    const subscription = Linking.addEventListener('url', (event) => listener(event.url))
    return () => subscription.remove()
  },
  open: async (url) => {
    await Linking.openURL(url)
  },
  openSettings: () => Linking.openSettings(),
}
