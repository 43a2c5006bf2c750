import type { NavigationProp } from '@react-navigation/native'
import type { Readable } from '@/lib/store'
import { appStates } from '@/platform/appStates'
import type { RouteParams } from '@/services/navigation'

/** Whether somebody looks at a screen: no other covers it, and the app is in front. */
export const screenSeen = (navigation: NavigationProp<RouteParams>): Readable<boolean> => ({
  getSnapshot: () => navigation.isFocused() && appStates.current() === 'active',
  subscribe: (listener) => {
    const stops = [
      navigation.addListener('focus', listener),
      navigation.addListener('blur', listener),
      appStates.onChange(listener),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  },
})
