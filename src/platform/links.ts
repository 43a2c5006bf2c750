import * as Linking from 'expo-linking'
import type { Links } from './contract'

/**
 * The phone keeps the last link, also one that came before any JavaScript ran, as when Android had ended the app but not
 * its task. Whoever follows it takes it away: a link may order, and both the start and the event tell of it.
 */
function take(): string | null {
  const link = Linking.getLinkingURL()
  Linking.clearInitialURL()
  return link
}

export const links: Links = {
  initial: async () => take(),
  onLink: (listener) => {
    const subscription = Linking.addEventListener('url', () => {
      const link = take()
      if (link) listener(link)
    })
    return () => subscription.remove()
  },
  open: async (url) => {
    await Linking.openURL(url)
  },
  openSettings: () => Linking.openSettings(),
}
