import { useEffect } from 'react'
import { statusBar } from '@/platform/statusBar'
import { useScreenShown } from './useScreenShown'

/** The dark screens that are shown. For a moment there are two: a new one opens before the one below it is covered. */
let darkScreens = 0

function change(by: 1 | -1) {
  darkScreens += by
  statusBar.set({ style: darkScreens > 0 ? 'light' : 'dark', hidden: false })
}

/** For a dark screen: the text of the status bar is light while it is shown. On all others it is dark, at every hour. */
export function useLightStatusBar(dark = true): void {
  const shown = useScreenShown()
  useEffect(() => {
    if (!shown || !dark) return
    change(1)
    return () => change(-1)
  }, [shown, dark])
}
