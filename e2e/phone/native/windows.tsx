import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { pause } from '@/lib/pause'

const FADE_MS = 300

interface Floor {
  taken: boolean
}

const app: Floor = { taken: false }

/** What a window stands on: the app, or the window that it was opened in. */
const Standing = createContext(app)

/** What shows, the topmost last. */
const floors = [app]

interface Props {
  visible?: boolean
  onShow?: () => void
  onDismiss?: () => void
  children?: ReactNode
}

/**
 * The native half of `Modal` as an iPhone has it. Where one is open or still fading away, another is lost, and
 * nobody tries again. One that is taken out of the layout fades too, but tells nobody when it is gone. Where something
 * stands above one that closes, only that goes: the window stays, empty, and takes every touch.
 */
export function ModalHost({ visible = false, onShow, onDismiss, children }: Props) {
  const floor = useContext(Standing)
  const [own] = useState<Floor>({ taken: false })
  const [open, setOpen] = useState(false)
  const listeners = useRef<Pick<Props, 'onShow' | 'onDismiss'>>({})
  useEffect(() => {
    listeners.current = { onShow, onDismiss }
    return () => {
      listeners.current = {}
    }
  })

  useEffect(() => {
    if (!visible || floor.taken) return
    floor.taken = true
    floors.push(own)
    setOpen(true)
    const shown = setTimeout(() => listeners.current.onShow?.(), FADE_MS)
    return () => {
      clearTimeout(shown)
      const stays = own.taken
      if (!stays) floors.splice(floors.indexOf(own), 1)
      setOpen(false)
      setTimeout(() => {
        floor.taken = stays
        listeners.current.onDismiss?.()
      }, FADE_MS)
    }
  }, [visible, floor, own])

  return open && <Standing value={own}>{children}</Standing>
}

/** How long the user stays in a picker or the share sheet. */
export const user = { staysMs: 0 }

/**
 * A picker or the share sheet, which answers before it has faded away. On an iPhone it is a window like the others:
 * one that is lost never answers.
 */
export async function systemWindow<T>(answer: () => T): Promise<T> {
  if (process.env.EXPO_OS !== 'ios') return answer()
  const floor = floors.at(-1) ?? app
  if (floor.taken) return new Promise(() => {})
  floor.taken = true
  await pause(user.staysMs)
  setTimeout(() => {
    floor.taken = false
  }, FADE_MS)
  return answer()
}
