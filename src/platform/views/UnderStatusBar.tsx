import { Fragment, type ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { Screen, ScreenContainer } from 'react-native-screens'
import { useStore } from '@/lib/store'
import { device } from '../device'
import { appleLook } from '../statusBar'

/** The whole app in one screen of the system's, which tells an iPhone how its status bar looks. */
function AppleScreen({ children }: { children: ReactNode }) {
  const { style, hidden } = useStore(appleLook)
  return (
    <ScreenContainer style={styles.whole}>
      <Screen activityState={2} statusBarStyle={style} statusBarHidden={hidden} style={StyleSheet.absoluteFill}>
        {children}
      </Screen>
    </ScreenContainer>
  )
}

export const UnderStatusBar = device.os === 'ios' ? AppleScreen : Fragment

const styles = StyleSheet.create({ whole: { flex: 1 } })
