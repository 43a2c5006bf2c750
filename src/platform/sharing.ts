import * as Native from 'expo-sharing'
import { Share } from 'react-native'
import type { Sharing } from './contract'

export const sharing: Sharing = {
  canShareFile: () => Native.isAvailableAsync(),
  shareFile: (uri, { mimeType, title }) => Native.shareAsync(uri, { mimeType, dialogTitle: title }),
  shareText: async (text, { subject, title }) => {
    const result = await Share.share({ message: text, title: subject }, { subject, dialogTitle: title })
    return result.action ?? null
  },
}
