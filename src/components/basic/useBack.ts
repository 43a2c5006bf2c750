import { useEffect, useRef } from 'react'
import { back } from '@/platform/back'
import { useScreenShown } from './useScreenShown'

/** While `open`, the system's back action calls `onBack` and goes no further. A covered screen leaves it alone. */
export function useBack(open: boolean, onBack: () => void): void {
  const latest = useRef(onBack)
  latest.current = onBack
  const listening = useScreenShown() && open
  useEffect(() => {
    if (!listening) return
    return back.onBack(() => {
      latest.current()
      return true
    })
  }, [listening])
}
