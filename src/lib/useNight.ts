import { useEffect, useState } from 'react'
import { isNight } from '@/constants/nightHours'

/** Whether it is night now; follows the clock while the view is shown. */
export function useNight(): boolean {
  const [night, setNight] = useState(() => isNight())
  useEffect(() => {
    const timer = setInterval(() => setNight(isNight()), 60_000)
    return () => clearInterval(timer)
  }, [])
  return night
}
