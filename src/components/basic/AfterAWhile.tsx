import { type ReactNode, useEffect, useState } from 'react'
import { useTimers } from '@/lib/useTimers'

const A_WHILE_MS = 300

/** For what tells of a wait: a spinner that is gone again at once is only a flicker. */
export function AfterAWhile({ children }: { children: ReactNode }) {
  const [long, setLong] = useState(false)
  const { after } = useTimers()
  useEffect(() => after(A_WHILE_MS, () => setLong(true)), [after])
  return long && children
}
