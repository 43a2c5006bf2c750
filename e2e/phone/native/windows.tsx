import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'

const FADE_MS = 300

interface Floor {
  taken: boolean
}

/** What a window stands on: the app, or the window that it was opened in. */
const Standing = createContext<Floor>({ taken: false })

interface Props {
  visible?: boolean
  onDismiss?: () => void
  children?: ReactNode
}

/**
 * The native half of `Modal` as an iPhone has it. Where one is open or still fading away, another is lost, and
 * nobody tries again. One that is taken out of the layout fades too, but tells nobody when it is gone.
 */
export function ModalHost({ visible = false, onDismiss, children }: Props) {
  const floor = useContext(Standing)
  const [own] = useState<Floor>({ taken: false })
  const [open, setOpen] = useState(false)
  const dismissed = useRef<(() => void) | undefined>(undefined)
  useEffect(() => {
    dismissed.current = onDismiss
    return () => {
      dismissed.current = undefined
    }
  })

  useEffect(() => {
    if (!visible || floor.taken) return
    floor.taken = true
    setOpen(true)
    return () => {
      setOpen(false)
      setTimeout(() => {
        floor.taken = false
        dismissed.current?.()
      }, FADE_MS)
    }
  }, [visible, floor])

  return open && <Standing value={own}>{children}</Standing>
}
