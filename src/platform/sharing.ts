import { File, Paths } from 'expo-file-system'
import * as Native from 'expo-sharing'
import { Share } from 'react-native'
import type { Sharing } from './contract'
import { device } from './device'
import { systemWindow } from './systemWindow'

/** Android hands a text over in a parcel of 1 MB, not for it alone, where a character takes four bytes. */
const LONGEST_TEXT = 100_000

function fileOf(text: string): string {
  const file = new File(Paths.cache, `lanhe-text-${Date.now()}.txt`)
  file.create({ overwrite: true })
  file.write(text)
  return file.uri
}

export const sharing: Sharing = {
  canShareFile: () => Native.isAvailableAsync(),
  shareFile: (uri, { mimeType, title }) => systemWindow(() => Native.shareAsync(uri, { mimeType, dialogTitle: title })),
  shareText: async (text, { subject, title }) => {
    if (device.os === 'android' && text.length > LONGEST_TEXT) {
      await sharing.shareFile(fileOf(text), { mimeType: 'text/plain', title })
      return null
    }
    const result = await systemWindow(() =>
      Share.share({ message: text, title: subject }, { subject, dialogTitle: title }),
    )
    return result.action ?? null
  },
}
