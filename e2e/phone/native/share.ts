import { File, Paths } from 'expo-file-system'
import { NativeModules, type ViewProps } from 'react-native'
import { pngOf } from '../../../server/media/picture'
import { nativeModule } from './modules'
import { systemWindow } from './windows'

let captures = 0

Object.assign(NativeModules.RNViewShot, {
  captureRef: async () => {
    const file = new File(Paths.cache, `ReactNative-snapshot-image${++captures}.png`)
    file.create()
    file.write(Uint8Array.from(pngOf(8, 8, () => [7, 17, 12])))
    return file.uri
  },
})

// As on Android, a view that may be folded into its parent can't be found for a capture.
const ReactNative = require('react-native')
const { findNodeHandle } = ReactNative
Object.defineProperty(ReactNative, 'findNodeHandle', {
  value: (view?: { props?: ViewProps }) => (view?.props?.collapsable === false ? 1 : findNodeHandle(view)),
})

/** Android hands a text over in a parcel of 1 MB, and puts two copies of it there, each with two bytes a character. */
const PARCEL_BYTES = 2 ** 20

NativeModules.ShareModule = {
  share: async ({ message }: { message: string }) => {
    if (4 * message.length > PARCEL_BYTES) throw new Error('Failed to open share dialog')
    return { action: 'sharedAction' }
  },
}

/** An iPhone's share sheet is closed, and whoever asked for it hears nothing, where the user backs out of the chosen app. */
export const shareSheet = { backedOutOfApp: false }

NativeModules.ActionSheetManager = {
  showShareActionSheetWithOptions: async (_text: object, _fail: object, tell: (done: boolean) => void) => {
    await systemWindow(() => {})
    if (!shareSheet.backedOutOfApp) tell(true)
  },
}

/** Every file that was handed to the system's share sheet, in order. */
export const sharedFiles: { uri: string; mimeType?: string; dialogTitle?: string }[] = []

nativeModule('ExpoSharing', {
  isAvailableAsync: async () => true,
  shareAsync: (uri: string, options: object) => systemWindow(() => void sharedFiles.push({ uri, ...options })),
})
