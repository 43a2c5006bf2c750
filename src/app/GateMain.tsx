import { DefaultTheme, NavigationContainer, type Theme } from '@react-navigation/native'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { trackScreen } from '@/api/track'
import { CocreateChatHost } from '@/components/talk/CocreateChatHost'
import { colors } from '@/constants/theme'
import { useDrawn } from '@/lib/useDrawn'
import { useAuth } from '@/services/account/auth'
import { GUEST, identityOf } from '@/services/account/identity'
import { setNativeIdentity } from '@/services/nativeBridge/nativeBridge'
import { closeCovered, navigateWhenReady, navigator } from '@/services/navigation'
import { registerRemotePush } from '@/services/reminders/pushPermission'
import { AgeGate } from './gates/AgeGate'
import { AiConsentModal } from './gates/AiConsentModal'
import { AnnouncementPopup } from './gates/AnnouncementPopup'
import { UpdatePrompt } from './gates/UpdatePrompt'
import { RootStack } from './RootStack'
import { startUp } from './startUp'

const ASK_FOR_NOTIFICATIONS_AFTER_MS = 6000

const THEME: Theme = {
  ...DefaultTheme,
  colors: {
    ...DefaultTheme.colors,
    background: colors.darkBg,
    card: colors.darkGreen,
    text: colors.white,
    primary: colors.goldDeep,
    border: colors.line,
  },
}

const openPage = (path: string, title: string) =>
  navigateWhenReady(() => navigator.navigate('Legal', { path, title: title || '岚禾活动' }))

/** The app proper: the navigator with the app-wide questions above it. Mounted once a launch. */
export function GateMain() {
  const identity = useAuth((state) => identityOf(state.user))
  const userId = useAuth((state) => state.user?.id)
  const drawn = useDrawn()

  useEffect(() => setNativeIdentity(identity), [identity])
  useEffect(() => {
    const timer = setTimeout(() => void registerRemotePush(userId), ASK_FOR_NOTIFICATIONS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [userId])
  // When a member leaves, going back must not lead the next person to their order, or to a line half written.
  useEffect(() => (identity === GUEST ? undefined : closeCovered), [identity])
  useEffect(() => (drawn ? startUp() : undefined), [drawn])

  return (
    <View style={styles.ground}>
      <NavigationContainer
        ref={navigator}
        theme={THEME}
        documentTitle={{ enabled: false }}
        onStateChange={() => trackScreen(navigator.getCurrentRoute()?.name)}
      >
        <RootStack />
      </NavigationContainer>
      {drawn && <Overlays />}
    </View>
  )
}

function Overlays() {
  return (
    <>
      <CocreateChatHost />
      <AiConsentModal />
      <AgeGate />
      <UpdatePrompt />
      <AnnouncementPopup onOpen={openPage} />
    </>
  )
}

const styles = StyleSheet.create({ ground: { flex: 1, backgroundColor: colors.darkBg } })
