import { useEffect } from 'react'
import { statusBar } from '@/platform/statusBar'
import { useScreenShown } from './useScreenShown'

/** For a dark screen: the text of the status bar is light while it is shown. On all others it is dark, at every hour. */
export function useLightStatusBar(dark = true): void {
  const shown = useScreenShown()
  useEffect(() => {
    if (!shown || !dark) return
    statusBar.set({ style: 'light', hidden: false })
    return () => statusBar.set({ style: 'dark', hidden: false })
  }, [shown, dark])
}
