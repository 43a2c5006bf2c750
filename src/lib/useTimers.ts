import { useEffect, useState } from 'react'
import { createTimers, type Timers } from './timers'

export type { Timers }

/** Timers that end with the view that started them. */
export function useTimers(): Timers {
  const [timers] = useState(createTimers)
  useEffect(() => timers.clear, [timers])
  return timers
}
