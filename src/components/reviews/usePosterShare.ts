import { useRef } from 'react'
import type { View } from 'react-native'
import { useOnePress } from '@/components/basic/useOnePress'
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
  const [busy, press] = useOnePress()

  async function share() {
    try {
      const uri = await capture(poster.current)
      if (poster.current) await shareLocalMedia({ uri, mimeType, title })
    } catch (error) {
      if (poster.current) void dialogs.show({ title: failureTitle, message: errorText(error, '再试一次') })
    }
  }

  return { poster, busy, share: () => press(share) }
}
