import { useEffect } from 'react'
import { isNight } from '@/constants/nightHours'
import { statusBar } from '@/platform/statusBar'
import { useScreenShown } from './useScreenShown'

/** For a dark screen: the status bar is light while it is shown, and then again as the hour wants it. */
export function useLightStatusBar(dark = true): void {
  const shown = useScreenShown()
  useEffect(() => {
    if (!shown || !dark) return
    statusBar.set({ style: 'light', hidden: false })
    return () => statusBar.set({ style: isNight() ? 'light' : 'dark', hidden: false })
  }, [shown, dark])
}
