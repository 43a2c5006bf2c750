import { useEffect, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useUiSpec } from '@/companion/look/lookStore'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { useLightStatusBar } from '@/components/basic/useLightStatusBar'
import { ChatLogSheet } from '@/components/talk/ChatLogSheet'
import { useStore } from '@/lib/store'
import { keyboards } from '@/platform/keyboards'
import { useAuth } from '@/services/account/auth'
import { faceLookOf } from './faceLook'
import { StageArea } from './StageArea'
import { TalkArea } from './TalkArea'
import { TopBar } from './TopBar'
import { useFace } from './useFace'

const LOG_HEIGHT = 460

/** Face to face with 豆卷. Each of its parts follows only what it shows. */
export function DoujuanFaceScreen() {
  const face = useFace()
  const insets = useSafeAreaInsets()
  const uiLook = useUiSpec(useAuth((state) => state.user))
  const look = useMemo(() => faceLookOf(uiLook), [uiLook])
  const logLines = useStore(face.state, (view) => view.logLines)
  useLightStatusBar(look.dark)

  // The history rises from the lower edge, where a keyboard would hide it.
  useEffect(() => {
    if (logLines) keyboards.dismiss()
  }, [logLines])

  return (
    <View style={[styles.ground, { backgroundColor: look.bg, paddingTop: insets.top }]}>
      <KeyboardSafeView safeBottom>
        <TopBar face={face} look={look} />
        <StageArea face={face} look={look} />
        <TalkArea face={face} look={look} />
      </KeyboardSafeView>
      <ChatLogSheet list={logLines} onClose={face.closeLog} height={LOG_HEIGHT} />
    </View>
  )
}

// A happy mascot's sparkles fly beyond the edge, where a phone's browser would widen the page for them.
const styles = StyleSheet.create({ ground: { flex: 1, overflow: 'hidden' } })
