import { DefaultTheme, NavigationContainer, type Theme } from '@react-navigation/native'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { trackScreen } from '@/api/track'
import { AgeGate } from '@/components/AgeGate'
import { AiConsentModal } from '@/components/AiConsentModal'
import { AnnouncementPopup } from '@/components/AnnouncementPopup'
import { CocreateChatHost } from '@/components/CocreateChatHost'
import { UpdatePrompt } from '@/components/UpdatePrompt'
import { colors } from '@/constants/theme'
import { useAuth } from '@/services/auth'
import { identityOf } from '@/services/identity'
import { setNativeIdentity } from '@/services/nativeBridge'
import { navigateWhenReady, navigator } from '@/services/navigation'
import { registerRemotePush } from '@/services/pushPermission'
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

  useEffect(() => setNativeIdentity(identity), [identity])
  useEffect(() => {
    const timer = setTimeout(() => void registerRemotePush(userId), ASK_FOR_NOTIFICATIONS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [userId])
  useEffect(startUp, [])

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
      <CocreateChatHost />
      <AiConsentModal />
      <AgeGate />
      <UpdatePrompt />
      <AnnouncementPopup onOpen={openPage} />
    </View>
  )
}

const styles = StyleSheet.create({ ground: { flex: 1, backgroundColor: colors.darkBg } })
