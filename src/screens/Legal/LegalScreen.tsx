import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native'
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { getToken } from '@/api/server'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { useBack } from '@/components/basic/useBack'
import { ServerPage, type ServerPageHandle } from '@/components/page/ServerPage'
import { textOf } from '@/lib/shape'
import { device } from '@/platform/device'
import { useAuth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import type { RouteParams } from '@/services/navigation'
import { createBridge, mayLeaveFor, pageAt } from './legalPage'

/** Any page of the server, not only the legal ones. Another path or another user loads it afresh. */
export function LegalScreen() {
  const { path, title } = useRoute<RouteProp<RouteParams, 'Legal'>>().params ?? {}
  const identity = useAuth((state) => identityOf(state.user))
  const page = pageAt(path, getToken())
  return <Page key={`${identity} ${page.path}`} title={textOf(title) || '协议'} {...page} />
}

function Page(page: ReturnType<typeof pageAt> & { title: string }) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const view = useRef<ServerPageHandle>(null)
  const [failed, setFailed] = useState(false)
  const [bridge] = useState(() =>
    createBridge({
      inject: (script) => view.current?.inject(script),
      // A page under a header has no say in when it is closed.
      close: () => page.fullScreen && navigation.isFocused() && navigation.goBack(),
    }),
  )

  // A full-screen page has its own way out. When it fails to load, the header must offer one.
  const bare = page.fullScreen && !failed
  useLayoutEffect(() => navigation.setOptions({ headerShown: !bare, gestureEnabled: !bare }), [navigation, bare])
  useBack(bare, bridge.relayBack)
  useEffect(() => bridge.stopWaiting, [bridge])

  return (
    <Room safeBottom={!bare}>
      <ServerPage
        ref={view}
        {...page}
        bare={bare}
        messages={bridge.messages}
        mayLeaveFor={mayLeaveFor}
        onFailed={setFailed}
      />
    </Room>
  )
}

/** An iPhone's page makes room for the keyboard by itself. With ours as well, it could be scrolled into emptiness. */
function Room({ safeBottom, children }: { safeBottom: boolean; children: ReactNode }) {
  const { bottom } = useSafeAreaInsets()
  if (device.os !== 'ios') return <KeyboardSafeView safeBottom={safeBottom}>{children}</KeyboardSafeView>
  return <View style={{ flex: 1, paddingBottom: safeBottom ? bottom : 0 }}>{children}</View>
}
