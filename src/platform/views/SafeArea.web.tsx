import type { ReactNode } from 'react'
import { SafeAreaInsetsContext, SafeAreaProvider, useSafeAreaInsets } from 'react-native-safe-area-context'
import { STATUS_BAR_HEIGHT } from '../statusBar'

/** The page's own status bar covers the top, as a phone's does. */
export function SafeArea({ children }: { children: ReactNode }) {
  return (
    <SafeAreaProvider>
      <BelowStatusBar>{children}</BelowStatusBar>
    </SafeAreaProvider>
  )
}

function BelowStatusBar({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets()
  return (
    <SafeAreaInsetsContext.Provider value={{ ...insets, top: Math.max(insets.top, STATUS_BAR_HEIGHT) }}>
      {children}
    </SafeAreaInsetsContext.Provider>
  )
}
