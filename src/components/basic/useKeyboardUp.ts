import { useEffect, useState } from 'react'
import { keyboards } from '@/platform/keyboards'

/** Whether the touch keyboard takes its part of the screen. */
export function useKeyboardUp(): boolean {
  const [up, setUp] = useState(false)
  useEffect(() => keyboards.onShown(() => setUp(true)), [])
  useEffect(() => keyboards.onHidden(() => setUp(false)), [])
  return up
}
