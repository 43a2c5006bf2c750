import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { colors } from '@/constants/theme'
import { useTimers } from '@/lib/useTimers'
import { statusBar } from '@/platform/statusBar'
import { auth, useAuth } from '@/services/account/auth'
import { GateMain } from './GateMain'
import { PrivacyGate } from './gates/PrivacyGate'

/** A spinner that is gone again at once is only a flicker. */
const SPIN_AFTER_MS = 300

/** Holds the app back until it knows who is signed in and the privacy notice is accepted. */
export function Gate() {
  const ready = useAuth((state) => state.ready)
  const privacyOk = useAuth((state) => state.privacyOk)

  useEffect(() => statusBar.set({ style: 'dark', hidden: false }), [])

  if (!ready) return <Waiting />
  if (!privacyOk) return <PrivacyGate visible onAccept={auth.acceptPrivacy} />
  return <GateMain />
}

function Waiting() {
  const [long, setLong] = useState(false)
  const { after } = useTimers()
  useEffect(() => after(SPIN_AFTER_MS, () => setLong(true)), [after])
  return <View style={styles.waiting}>{long && <ActivityIndicator color={colors.gold} />}</View>
}

const styles = StyleSheet.create({
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: colors.darkBg },
})
