import { useEffect, useState } from 'react'
import { reduceMotion } from '@/platform/reduceMotion'

/** Whether the user asked the system for less motion; follows the setting while the view is shown. */
export function useReduceMotion(): boolean {
  const [reduced, setReduced] = useState(false)
  useEffect(() => {
    let current = true
    // A change that is reported before `current` has answered is newer than that answer.
    const stop = reduceMotion.onChange((now) => {
      current = false
      setReduced(now)
    })
    reduceMotion.current().then(
      (now) => current && setReduced(now),
      () => {},
    )
    return () => {
      current = false
      stop()
    }
  }, [])
  return reduced
}
