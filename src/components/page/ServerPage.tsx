import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { type Ref, useImperativeHandle, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { BASE_URL } from '@/api/server'
import { AfterAWhile } from '@/components/basic/AfterAWhile'
import { CardButton } from '@/components/basic/DimmedCard'
import { NotOpened } from '@/components/basic/NotOpened'
import { colors } from '@/constants/theme'
import { device } from '@/platform/device'
import type { PageViewHandle } from '@/platform/views/contract'
import { PageView } from '@/platform/views/PageView'
import type { RouteParams } from '@/services/navigation'
import { isMenuAddress, restOf } from './addresses'
import { commonMessages, type PageMessages, takeMessage } from './messages'
import { againIfLate, onOwnPage, startScript, TELL_READABLE } from './scripts'

export interface ServerPageHandle {
  /** Runs a script in the page, unless that is another site's by now. */
  inject(script: string): void
  /** Also a page that failed. */
  reload(): void
}

interface Props {
  /** Begins with "/". */
  path: string
  title: string
  /** Names of global variables that are set to 1 in the page. They tell it what it may ask of the app. */
  globals: readonly string[]
  /** The sign-in token for the page's storage. null removes the stored one, undefined leaves it there. */
  token?: string | null
  /** Beside "go" and "share", which every page may send. */
  messages: PageMessages
  /** Asked about each address that is not the server's own. */
  mayLeaveFor(url: string): boolean
  /** Run in each of the server's pages when it has loaded. */
  afterLoad?: string
  fullScreen?: boolean
  /** No header leads back. The page does so itself, once it is there. */
  bare?: boolean
  /** Told when the page could not be loaded, and when it is tried again. */
  onFailed?(failed: boolean): void
  ref?: Ref<ServerPageHandle>
}

/** A page of the restaurant's server. Only pages of that server get the token, and only they are heard. */
export function ServerPage({
  path,
  title,
  globals,
  token,
  messages,
  mayLeaveFor,
  afterLoad = '',
  fullScreen,
  bare = false,
  onFailed,
  ref,
}: Props) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const view = useRef<PageViewHandle>(null)
  const [failed, setFailed] = useState(false)
  const [readable, setReadable] = useState(false)
  const base = BASE_URL

  const show = (failure: boolean) => {
    setFailed(failure)
    setReadable(false)
    onFailed?.(failure)
  }
  useImperativeHandle(ref, () => ({
    inject: (script) => view.current?.run(onOwnPage(base, script)),
    reload: () => (failed ? show(false) : view.current?.run('location.reload(); true;')),
  }))
  if (failed) return <NotOpened onRetry={() => show(false)} />

  const openMenu = () => navigation.navigate('Menu')
  const isOwn = (url: string) => restOf(url, base) !== null
  const mayLoad = (url: string) => {
    if (!isMenuAddress(url, base)) return isOwn(url) || mayLeaveFor(url)
    openMenu()
    return false
  }
  // In a browser the page's storage is the app's, and the token in it is the app's own sign-in.
  const given = device.os === 'web' ? undefined : token
  const start = startScript(base, globals, given)
  const again = given === undefined ? '' : againIfLate(base, given)
  const noteReadable = () => setReadable(true)

  return (
    <>
      <PageView
        ref={view}
        url={base + path}
        title={title}
        trusts={isOwn}
        mayLoad={mayLoad}
        before={again + start + onOwnPage(base, TELL_READABLE)}
        // Once more, since Android's view now and then misses the beginning of a page.
        after={start + onOwnPage(base, afterLoad)}
        onMessage={(text) =>
          void takeMessage({ ...commonMessages(openMenu), readable: noteReadable, ...messages }, text)
        }
        onLoaded={noteReadable}
        onFailed={() => show(true)}
        fullScreen={fullScreen}
      />
      {!readable && (
        <AfterAWhile>
          <View style={[StyleSheet.absoluteFill, styles.waiting]}>
            <ActivityIndicator accessibilityLabel="正在打开" color={colors.gold} />
            {bare && navigation.canGoBack() && <CardButton label="返回" quiet onPress={navigation.goBack} />}
          </View>
        </AfterAWhile>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  waiting: { alignItems: 'center', justifyContent: 'center', gap: 4 },
})
