import { useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { WebView } from 'react-native-webview'
import type { PageViewProps } from './contract'

/** The library hands what is not on this list to other apps, without asking `mayLoad`. */
const EVERY_ADDRESS = ['*']

export function PageView({
  url,
  title,
  trusts,
  mayLoad,
  before,
  after,
  onMessage,
  onLoaded,
  onFailed,
  fullScreen = false,
  ref,
}: PageViewProps) {
  const view = useRef<WebView>(null)
  const [shown, setShown] = useState(url)
  useImperativeHandle(ref, () => ({ run: (script) => view.current?.injectJavaScript(script) }), [])

  return (
    <WebView
      ref={view}
      accessibilityLabel={title}
      source={{ uri: url }}
      style={styles.page}
      originWhitelist={EVERY_ADDRESS}
      onShouldStartLoadWithRequest={(request) => mayLoad(request.url)}
      // A link for a new window would pass by `mayLoad`.
      setSupportMultipleWindows={false}
      injectedJavaScriptBeforeContentLoaded={before}
      injectedJavaScript={after}
      onMessage={({ nativeEvent }) => trusts(nativeEvent.url) && onMessage(nativeEvent.data)}
      onLoadStart={({ nativeEvent }) => setShown(nativeEvent.url)}
      onLoad={onLoaded}
      onError={onFailed}
      onHttpError={onFailed}
      // A phone short of memory ends the page's process, and leaves a blank view.
      onRenderProcessGone={onFailed}
      onContentProcessDidTerminate={onFailed}
      // Only Apple's view heeds this. Android's gives any page what the app itself has been granted.
      mediaCapturePermissionGrantType={trusts(shown) ? 'grantIfSameHostElseDeny' : 'deny'}
      allowsInlineMediaPlayback
      mediaPlaybackRequiresUserAction={false}
      allowFileAccess
      automaticallyAdjustContentInsets={!fullScreen}
      contentInsetAdjustmentBehavior="never"
      bounces={!fullScreen}
      overScrollMode={fullScreen ? 'never' : 'always'}
    />
  )
}

const styles = StyleSheet.create({ page: { backgroundColor: 'transparent' } })
