import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { loadAiConsent } from '@/api/consent'
import { chooseServer } from '@/api/server'
import { SafeArea } from '@/platform/SafeArea'
import { statusBar } from '@/platform/statusBar'
import { storage } from '@/platform/storage'
import { AuthProvider } from '@/services/account/auth'
import { CartProvider } from '@/services/ordering/cart'
import { OrderWatchProvider } from '@/services/ordering/orderWatch'
import { Gate } from './Gate'
import { SplashScreen } from './gates/SplashScreen'
import { connect } from './wiring'

const SEEN_KEY = 'lanhe_opening_seen'

// The consent comes first: someone who agreed never sees the question again, however early they speak.
void loadAiConsent()
void chooseServer()
connect()

export function App() {
  /** null until the phone has told whether the splash was seen. */
  const [seen, setSeen] = useState<boolean | null>(null)

  useEffect(() => {
    statusBar.set({ style: 'light', hidden: true })
    storage.get(SEEN_KEY).then(
      (value) => setSeen(value === '1'),
      () => setSeen(false),
    )
  }, [])

  if (seen === null) return <View style={styles.black} />
  if (!seen) {
    const finish = () => {
      void storage.set(SEEN_KEY, '1').catch(() => {})
      setSeen(true)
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
