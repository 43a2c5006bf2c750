import { type Context, createContext, runInContext } from 'node:vm'
import { jest } from '@jest/globals'
import { type Ref, useEffect, useImperativeHandle, useRef } from 'react'
import { View } from 'react-native'

// The web view draws nothing here, but the app's scripts really run: in a window of their own for each page,
// with its address and its site's storage. A test plays the page.

type Listener = (event: object) => void

interface Props {
  source: { uri: string }
  injectedJavaScriptBeforeContentLoaded: string
  injectedJavaScript: string
  onShouldStartLoadWithRequest: Listener
  onLoadingStart: Listener
  onLoadingFinish: Listener
  onLoadingError: Listener
  onMessage: Listener
  ref: Ref<object>
}

/** The storage of each site, by origin. */
export const pageStorages = new Map<string, Map<string, string>>()

export let webPage: {
  window: Context
  /** The token that the page's own scripts have found, and what else they can ask for once it has loaded. */
  atStart: { token: string | undefined; globals: string[] }
  post(message: object): void
  follow(url: string): void
  fail(): void
}

let mockAllowed = false

/** Android may run the script that is meant for before the page's own only when those are done: see `onPageStarted`. */
const LATE = process.env.EXPO_OS === 'android'

function load(url: string, props: () => Props, again = false) {
  const { origin } = new URL(url)
  const kept = pageStorages.get(origin) ?? new Map<string, string>()
  pageStorages.set(origin, kept)
  const event = (fields: object) => ({ nativeEvent: { url, ...fields }, persist() {}, isDefaultPrevented: () => false })
  // Android names the sender by its origin.
  const postMessage = (data: string) => props().onMessage(event({ url: origin, data }))
  const reload = jest.fn()
  const window = createContext({
    location: { origin, href: url, reload },
    performance: { navigation: { type: again ? 1 : 0, TYPE_RELOAD: 1 } },
    document: { body: LATE ? {} : null, addEventListener() {} },
    localStorage: {
      getItem: (key: string) => kept.get(key) ?? null,
      setItem: kept.set.bind(kept),
      removeItem: kept.delete.bind(kept),
    },
    Navigator: { prototype: { mediaDevices: {} } },
    ReactNativeWebView: { postMessage },
  })
  runInContext('window = globalThis', window)
  props().onLoadingStart(event({}))
  const before = kept.get('lanhe_token')
  runInContext(props().injectedJavaScriptBeforeContentLoaded, window)
  if (reload.mock.calls.length) return load(url, props, true)
  const token = LATE ? before : kept.get('lanhe_token')
  webPage = {
    window,
    atStart: { token, globals: Object.keys(window).filter((name) => /^LANHE/.test(name)) },
    post: (message) => postMessage(JSON.stringify(message)),
    follow(next) {
      props().onShouldStartLoadWithRequest(event({ url: next, lockIdentifier: 1 }))
      if (!mockAllowed) return
      if (/^(?:https?|data|about|blob):/.test(next)) load(next, props)
      // The view knows no other kind of address, and shows an error in place of the page.
      else this.fail()
    },
    fail: () => props().onLoadingError(event({ code: -2, description: 'net::ERR_INTERNET_DISCONNECTED' })),
  }
  runInContext(props().injectedJavaScript, window)
  props().onLoadingFinish(event({}))
}

const mockView = {
  __esModule: true,
  default: function NativeWebView(props: Props) {
    const latest = useRef(props)
    latest.current = props
    useImperativeHandle(props.ref, () => ({}))
    useEffect(() => load(props.source.uri, () => latest.current), [props.source.uri])
    return <View />
  },
  Commands: { injectJavaScript: (_view: object, script: string) => void runInContext(script, webPage.window) },
}

jest.mock('react-native-webview/lib/RNCWebViewNativeComponent', () => mockView)

jest.mock('react-native-webview/lib/NativeRNCWebViewModule', () => ({
  shouldStartLoadWithLockIdentifier: (allowed: boolean) => {
    mockAllowed = allowed
  },
}))
