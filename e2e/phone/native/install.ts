import { jest } from '@jest/globals'
import { outside } from './outside'
import './documents'
import './media'
import './motion'
import './notifications'
import './pictures'
import './scrolling'
import './share'
import './system'
import './webView'

// Only what is native on a phone is played here: every line of the app and of its libraries is the real one.

jest.mock('expo/src/environment/ExpoGo', () => ({ isRunningInExpoGo: () => false, getExpoGoProjectConfig: () => null }))

jest.mock('@react-native-async-storage/async-storage', () =>
  require('./disk').onDisk(require('@react-native-async-storage/async-storage/jest/async-storage-mock')),
)

jest.mock('react-native-safe-area-context', () => require('react-native-safe-area-context/jest/mock').default)

jest.mock('expo-linking', () => ({ ...jest.requireActual<object>('expo-linking'), ...require('./links').linking }))

jest.unmock('react-native/Libraries/Components/TextInput/TextInput')
jest.mock(
  'react-native/Libraries/Components/TextInput/AndroidTextInputNativeComponent',
  () => require('./textFields').nativeField,
)
jest.mock(
  'react-native/Libraries/Components/TextInput/RCTSingelineTextInputNativeComponent',
  () => require('./textFields').nativeField,
)
jest.mock(
  'react-native/Libraries/Components/TextInput/RCTMultilineTextInputNativeComponent',
  () => require('./textFields').nativeField,
)

if (process.env.EXPO_OS === 'ios') {
  jest.unmock('react-native/Libraries/Modal/Modal')
  jest.mock('react-native/Libraries/Modal/RCTModalHostViewNativeComponent', () => ({
    __esModule: true,
    default: require('./windows').ModalHost,
  }))
}

jest.mock('expo/fetch', () => ({
  fetch: async (url: string, request: RequestInit) => {
    const reply: Response = await require('./outside').outside.fetch(url, request)
    // As on Android, `text()` keeps quiet about a connection that broke.
    const text = reply.text.bind(reply)
    return Object.assign(reply, { text: () => text().catch(() => '') })
  },
}))

Object.assign(globalThis, {
  WebSocket: class extends outside.WebSocket {
    constructor(url: string, protocols: string[] | null, options: object) {
      super(url, protocols ?? undefined, options)
    }
  },
})
