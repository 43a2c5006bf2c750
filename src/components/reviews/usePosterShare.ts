import { useRef, useState } from 'react'
import type { View } from 'react-native'
import { errorText } from '@/lib/errorText'
import { dialogs } from '@/platform/dialogs'
import { shareLocalMedia } from '@/services/share'

interface Way {
  /** Gives the address of the picture's file. */
  capture(view: View | null): Promise<string>
  mimeType: string
  title: string
  failureTitle: string
}

/** Shares the view that gets `poster` as its ref, once at a time. */
export function usePosterShare({ capture, mimeType, title, failureTitle }: Way) {
  const poster = useRef<View>(null)
  const [busy, setBusy] = useState(false)
  // A second tap can come before the button has been drawn as busy.
  const underWay = useRef(false)

  async function share() {
    if (underWay.current) return
    underWay.current = true
    setBusy(true)
    try {
      const uri = await capture(poster.current)
      if (poster.current) await shareLocalMedia({ uri, mimeType, title })
    } catch (error) {
      if (poster.current) void dialogs.show({ title: failureTitle, message: errorText(error, '再试一次') })
    }
    underWay.current = false
    setBusy(false)
  }

  return { poster, busy, share }
}
