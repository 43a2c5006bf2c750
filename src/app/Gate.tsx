import { useEffect } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { AfterAWhile } from '@/components/basic/AfterAWhile'
import { colors } from '@/constants/theme'
import { statusBar } from '@/platform/statusBar'
import { auth, useAuth } from '@/services/account/auth'
import { GateMain } from './GateMain'
import { PrivacyGate } from './gates/PrivacyGate'

/** Holds the app back until it knows who is signed in and the privacy notice is accepted. */
export function Gate() {
  const ready = useAuth((state) => state.ready)
  const privacyOk = useAuth((state) => state.privacyOk)

  useEffect(() => statusBar.set({ style: 'dark', hidden: false }), [])

  if (!ready) {
    return (
      <View style={styles.waiting}>
        <AfterAWhile>
          <ActivityIndicator color={colors.gold} />
        </AfterAWhile>
      </View>
    )
  }
  if (!privacyOk) return <PrivacyGate visible onAccept={auth.acceptPrivacy} />
  return <GateMain />
}

const styles = StyleSheet.create({
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: colors.darkBg },
})
