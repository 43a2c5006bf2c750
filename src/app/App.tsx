import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { loadAiConsent } from '@/api/consent'
import { chooseServer } from '@/api/server'
import { createStore, useStore } from '@/lib/store'
import { statusBar } from '@/platform/statusBar'
import { storage } from '@/platform/storage'
import { SafeArea } from '@/platform/views/SafeArea'
import { UnderStatusBar } from '@/platform/views/UnderStatusBar'
import { AuthProvider, auth } from '@/services/account/auth'
import { CartProvider } from '@/services/ordering/cart'
import { OrderWatchProvider } from '@/services/ordering/orderWatch'
import { Gate } from './Gate'
import { SplashScreen } from './gates/SplashScreen'
import { hearLinks } from './startUp'
import { connect } from './wiring'

const SEEN_KEY = 'lanhe_opening_seen'

// The consent comes first: someone who agreed never sees the question again, however early they speak.
void loadAiConsent()
void chooseServer()
connect()
// Begun here, so that the server is asked who is signed in while the first views are made, not after them.
auth.start()

/** null until the phone has told whether the splash was seen. */
const splashSeen = createStore<boolean | null>(null)
storage.get(SEEN_KEY).then(
  (value) => splashSeen.set(value === '1'),
  () => splashSeen.set(false),
)

export const App = () => (
  <UnderStatusBar>
    <SplashFirst />
  </UnderStatusBar>
)

function SplashFirst() {
  const seen = useStore(splashSeen)
  useEffect(hearLinks, [])

  // After the splash, `Gate` sets the status bar.
  useEffect(() => {
    if (!seen) statusBar.set({ style: 'light', hidden: true })
  }, [seen])

  if (seen === null) return <View style={styles.black} />
  if (!seen) {
    const finish = () => {
      void storage.set(SEEN_KEY, '1').catch(() => {})
      splashSeen.set(true)
    }
    return (
      <View style={styles.splash}>
        <SplashScreen onFinish={finish} />
      </View>
    )
  }
  return (
    <SafeArea>
      <AuthProvider>
        <CartProvider>
          <OrderWatchProvider>
            <Gate />
          </OrderWatchProvider>
        </CartProvider>
      </AuthProvider>
    </SafeArea>
  )
}

const styles = StyleSheet.create({
  black: { flex: 1, backgroundColor: '#000' },
  splash: { flex: 1, backgroundColor: '#0a1f15' },
})
