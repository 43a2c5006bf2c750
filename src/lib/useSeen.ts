import { useEffect, useState } from 'react'

const LATE_TAP_MS = 1000

/**
 * The value that the user has had time to see: a new one counts a moment later. Until then a press was meant for what
 * stood there before.
 */
export function useSeen<T extends string | boolean | undefined>(value: T): T {
  const [seen, setSeen] = useState(value)
  useEffect(() => {
    const timer = setTimeout(() => setSeen(value), LATE_TAP_MS)
    return () => clearTimeout(timer)
  }, [value])
  return seen
}
