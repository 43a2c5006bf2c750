import type { NativeStackNavigationProp } from '@react-navigation/native-stack'
import { useEffect, useState } from 'react'
import { useUiSpec } from '@/companion/look/lookStore'
import { useDoujuanActivity } from '@/companion/mascot/activity'
import { useFaceGaze } from '@/companion/mascot/faceGaze'
import { useShake } from '@/companion/mascot/shake'
import { openTarget } from '@/companion/turn/openTarget'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { useStore } from '@/lib/store'
import { auth, identityNow, useAuth } from '@/services/account/auth'
import { goHome, type RouteParams } from '@/services/navigation'
import { sayLine } from '@/services/speaking/sayLine'
import { createStage, type Stage } from './stage/stage'

export type StageNavigation = NativeStackNavigationProp<RouteParams>

/** This screen's stage, on the real phone, told of the user, the sensors and whether anyone is looking. */
export function useStage(navigation: StageNavigation): Stage {
  const [stage] = useState(() =>
    createStage({
      speaker: () => ({ user: auth.getSnapshot().user, identity: identityNow() }),
      open: (target) => (target.route === 'Home' ? goHome(navigation, target.params) : openTarget(navigation, target)),
      say: (line) => sayLine(line, { owner: 'home' }),
    }),
  )
  const shown = useScreenShown()
  const userId = useAuth((state) => state.user?.id)
  const { city, loaded } = useDoujuanActivity()
  const idle = useStore(stage.lines, (view) => view.talk === 'idle')

  useEffect(stage.open, [])
  useEffect(() => (shown ? stage.show() : undefined), [stage, shown])
  // biome-ignore lint/correctness/useExhaustiveDependencies: again for each user
  useEffect(() => (shown ? stage.greet() : undefined), [stage, shown, userId])
  // Waits for the stored city, which would look like a new one: a second welcome can't tell how long the user was away.
  // biome-ignore lint/correctness/useExhaustiveDependencies: again for each city
  useEffect(() => (shown && loaded ? stage.welcome() : undefined), [stage, shown, loaded, city])

  useShake(shown && idle, stage.shake)
  useFaceGaze(({ x }) => stage.gaze.set({ x }))
  // The stage wears none of the user's look, but keeps it fresh for the screens that it leads to.
  useUiSpec({ id: userId })
  return stage
}
