import { useLayoutEffect, useRef } from 'react'
import { Modal } from 'react-native'
import type { ModalWindowProps } from './contract'

/**
 * The library's window holds the focus until it has faded, and then moves the page to the button that opened it, over
 * whatever the person has gone on to. Here the focus goes back as soon as the window closes, and the page stands still.
 */
export function ModalWindow({ above: _above, ...props }: ModalWindowProps) {
  const { visible = true } = props
  const content = useRef<Modal>(null)

  useLayoutEffect(() => {
    // In a browser it is the element itself.
    const holder = (content.current as HTMLElement | null)?.parentElement
    if (!visible || !holder) return
    holder.inert = false
    const opener = document.activeElement as HTMLElement | null
    opener?.blur()
    return () => {
      holder.inert = true
      opener?.focus({ preventScroll: true })
    }
  }, [visible])

  return <Modal {...props} ref={content} />
}
