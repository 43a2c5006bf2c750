import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { useFaceGaze } from '@/companion/mascot/faceGaze'
import { useShake } from '@/companion/mascot/shake'
import { createFace, type Face } from '@/companion/turn/face/face'
import { openTarget } from '@/companion/turn/openTarget'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { actOnNotices } from '@/components/cards/notices/noticeEffects'
import { numberOf, textOf } from '@/lib/shape'
import { useStore } from '@/lib/store'
import { keyboards } from '@/platform/keyboards'
import { goHome, type RouteParams } from '@/services/navigation'

/** Ties the conversation to the screen's life, and hands it what comes with the route. */
export function useFace(): Face {
  const navigation = useNavigation<NavigationProp<RouteParams, 'DoujuanFace'>>()
  const params = useRoute<RouteProp<RouteParams, 'DoujuanFace'>>().params ?? {}
  const [face] = useState(() =>
    createFace({
      open(target) {
        keyboards.dismiss()
        if (target.route === 'Home') goHome(navigation)
        else openTarget(navigation, target)
      },
      onCards: actOnNotices,
      afterOrder: Boolean(params.order),
    }),
  )
  useEffect(() => face.start(), [face])

  // This effect must run before the one below: the conversation sends nothing until it has the focus.
  const shown = useScreenShown()
  useEffect(() => (shown ? face.focus() : undefined), [shown, face])

  // A reply may name this route, with anything for its parameters.
  const say = textOf(params.say)
  const at = numberOf(params.at) || undefined
  useEffect(() => {
    if (!shown || !say) return
    navigation.setParams({ say: undefined })
    face.handOver(say, at)
  }, [shown, say, at, face, navigation])

  const { history } = params
  useEffect(() => {
    if (history) face.openLog()
  }, [history, face])

  useShake(
    useStore(face.state, ({ active, phase }) => active && phase === 'off'),
    face.shaken,
  )
  useFaceGaze(({ x }) => face.lookAt(x), { ask: true })

  return face
}
