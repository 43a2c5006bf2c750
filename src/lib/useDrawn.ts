import { useEffect, useState } from 'react'
import { useTimers } from './useTimers'

/** False until the view has been on the screen once: for work that must not hold that up. */
export function useDrawn(): boolean {
  const [drawn, setDrawn] = useState(false)
  const { after } = useTimers()
  // A frame's callback runs before its drawing, a timer set from there after it.
  useEffect(() => {
    const frame = requestAnimationFrame(() => after(0, () => setDrawn(true)))
    return () => cancelAnimationFrame(frame)
  }, [after])
  return drawn
}
