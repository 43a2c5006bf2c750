import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { BottomBar } from './BottomBar'
import { Conversation } from './Conversation/Conversation'
import { Header } from './Header'
import { type Home, lateViews } from './home'
import { RecordingOverlay } from './RecordingOverlay'
import { useHome } from './useHome'

/** The app's first screen: the chat with 豆卷. Each of its parts follows only what it shows. */
export function LanheChatScreen() {
  const home = useHome()
  const late = useStore(lateViews)
  const call = useStore(home.lateCall)
  const inCall = useStore(home.chat.state, ({ inputMode }) => inputMode === 'call')
  if (call && inCall) return call.screen
  return (
    <View style={styles.ground}>
      <UnderSheets home={home}>
        <Header home={home} />
        <Conversation home={home} />
        <BottomBar home={home} />
      </UnderSheets>
      <RecordingOverlay chat={home.chat} />
      {late && <late.Sheets home={home} />}
    </View>
  )
}

/** Android's screen reader does not stay inside the drawer or the log: what they cover must be hidden from it. */
function UnderSheets({ home, children }: { home: Home; children: ReactNode }) {
  const drawn = useStore(lateViews, Boolean)
  const drawerOpen = useStore(home.drawerOpen)
  const logOpen = useStore(home.logList, Boolean)
  return (
    <KeyboardSafeView safeBottom aria-hidden={drawn && (drawerOpen || logOpen)}>
      {children}
    </KeyboardSafeView>
  )
}

const styles = StyleSheet.create({ ground: { flex: 1, backgroundColor: colors.darkBg } })
