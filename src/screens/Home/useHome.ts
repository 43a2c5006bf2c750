import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { openTarget } from '@/companion/turn/openTarget'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { keepAwake } from '@/platform/keepAwake'
import { keyboards } from '@/platform/keyboards'
import type { RouteParams } from '@/services/navigation'
import { createHome, fetchLateViews, type Home } from './home'

/** The rest of the code loads after this pause, in which a first touch is answered; `useDrawn` would leave none. */
const WARM_UP_AFTER_MS = 300

/** Ties the conversation to the screen's life, and sends what other screens hand over through the route. */
export function useHome(): Home {
  const navigation = useNavigation<NavigationProp<RouteParams, 'Home'>>()
  const [home] = useState(() => createHome((target) => openTarget(navigation, target)))
  const { chat } = home

  useEffect(() => chat.start(), [chat])
  useEffect(() => keepAwake.hold(), [])
  useEffect(() => keyboards.onShown(home.closePlus), [home])
  useEffect(() => {
    const timer = setTimeout(() => {
      chat.warmUp()
      fetchLateViews()
    }, WARM_UP_AFTER_MS)
    return () => clearTimeout(timer)
  }, [chat])

  // This effect must run before those below: the chat sends nothing until it has the focus.
  const shown = useScreenShown()
  useEffect(() => (shown ? chat.focus() : undefined), [shown, chat])

  const { say, voice, at, deliverSay } = useRoute<RouteProp<RouteParams, 'Home'>>().params ?? {}
  const handledAt = useRef<number | undefined | null>(null)
  useEffect(() => {
    if (!shown || at === handledAt.current) return
    handledAt.current = at
    if (!say) return
    navigation.setParams({ say: undefined, voice: undefined })
    void chat.sendChatText(say, { voice: Boolean(voice), handedOver: true })
  }, [shown, at, say, voice, chat, navigation])
  useEffect(() => {
    if (!shown || !deliverSay) return
    navigation.setParams({ deliverSay: undefined })
    void chat.sendChatText(deliverSay, { handedOver: true })
  }, [shown, deliverSay, chat, navigation])

  return home
}
