import type { Ref } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { APP_VERSION, getToken } from '@/api/server'
import type { PageMessages } from '@/components/page/messages'
import { ServerPage, type ServerPageHandle } from '@/components/page/ServerPage'
import { literal } from '@/components/page/scripts'
import { PAPER } from '@/constants/reading'
import { useAuth } from '@/services/account/auth'
import { type SquareNavigation, squareMessages } from './messages'

const GLOBALS = ['LANHE_APP_OPEN', 'LANHE_APP_NAV', 'LANHE_APP_GO']

const QUERY = `src=app&nav=1&av=${APP_VERSION}`

/** The square leads to no other site. */
const isOfNoSite = (url: string) => /^(?:about|data|blob):/.test(url)

/** The script that calls one of a page's functions with a text. A page without it, or a fault in it, does no harm. */
export const pageCall = (name: '__lanheToken' | '__lanheAct' | '__lanheSend', text: string): string =>
  `try { if (window.${name}) window.${name}(${literal(text)}) } catch (failed) {}`

/** A page that takes texts by now answers with the message "takes_text". */
export const ASK_WHETHER_TAKES_TEXT = `
  if (window.__lanheSend) window.ReactNativeWebView.postMessage('{"type":"takes_text"}')`

interface Props {
  /** Begins with "/", and may have a query of its own. */
  path: string
  /** The page's name for a screen reader. */
  title: string
  navigation: SquareNavigation
  /** The types of message that only this screen takes. */
  onOther?: PageMessages
  bare?: boolean
  style?: StyleProp<ViewStyle>
  ref?: Ref<ServerPageHandle>
}

/** One of the server's pages of the writing square. It learns of a new sign-in when it next loads. */
export function SquareWeb({ path, title, navigation, onOther, bare, style, ref }: Props) {
  // Drawn again with each sign-in, so that the next load never gets the old token.
  const token = useAuth(getToken) ?? ''
  return (
    <View style={[styles.paper, style]}>
      <ServerPage
        ref={ref}
        path={`${path}${path.includes('?') ? '&' : '?'}${QUERY}`}
        title={title}
        globals={GLOBALS}
        token={token}
        afterLoad={pageCall('__lanheToken', token) + ASK_WHETHER_TAKES_TEXT}
        bare={bare}
        messages={{ ...onOther, ...squareMessages(navigation) }}
        mayLeaveFor={isOfNoSite}
      />
    </View>
  )
}

const styles = StyleSheet.create({ paper: { flex: 1, backgroundColor: PAPER.bgSoft } })
