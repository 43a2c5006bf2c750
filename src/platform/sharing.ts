import * as Native from 'expo-sharing'
import { Share } from 'react-native'
import type { Sharing } from './contract'
import { systemWindow } from './systemWindow'

export const sharing: Sharing = {
  canShareFile: () => Native.isAvailableAsync(),
  shareFile: (uri, { mimeType, title }) => systemWindow(() => Native.shareAsync(uri, { mimeType, dialogTitle: title })),
  shareText: async (text, { subject, title }) => {
    const result = await systemWindow(() =>
      Share.share({ message: text, title: subject }, { subject, dialogTitle: title }),
    )
    return result.action ?? null
  },
}
