import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { Contained } from '@/components/basic/Contained'
import { NotOpened } from '@/components/basic/NotOpened'
import { colors } from '@/constants/theme'
import { type LateCode, lateCode } from '@/lib/lateCode'
import { useStore } from '@/lib/store'
import type { RouteName, RouteParams } from '@/services/navigation'
import { type Screen, screens } from './screens'

type Props = NativeStackScreenProps<RouteParams, RouteName>

const fetched = new Map<RouteName, LateCode<Screen>>()

function codeOf(name: RouteName, load: () => Promise<Screen>): LateCode<Screen> {
  const code = fetched.get(name) ?? lateCode(load)
  fetched.set(name, code)
  return code
}

/** What the navigator draws for a route: its screen, or a plain line with a way out when that can't be shown. */
export function RouteScreen(props: Props) {
  const { name } = props.route
  const route = screens[name]
  return (
    <Contained instead={(again) => <NotOpened onRetry={again} />}>
      {route.screen ? <route.screen {...props} /> : <Late code={codeOf(name, route.load)} {...props} />}
    </Contained>
  )
}

// Not `Suspense`: React holds a screen back for 300 ms once its fallback has shown, and never asks again after a failure.
function Late({ code, ...props }: Props & { code: LateCode<Screen> }) {
  const Arrived = useStore(code)
  const [failed, setFailed] = useState(false)
  useEffect(() => {
    if (!failed) code.load().catch(() => setFailed(true))
  }, [code, failed])

  if (Arrived) return <Arrived {...props} />
  if (failed) return <NotOpened onRetry={() => setFailed(false)} />
  return (
    <View style={styles.middle}>
      <ActivityIndicator accessibilityLabel="正在打开" color={colors.gold} />
    </View>
  )
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
})
