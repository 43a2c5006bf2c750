import {
  createNativeStackNavigator,
  type NativeStackNavigationOptions,
  type NativeStackScreenProps,
} from '@react-navigation/native-stack'
import { type ComponentType, lazy, Suspense } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { colors } from '@/constants/theme'
import type { RouteName, RouteParams } from '@/services/navigation'
import { screens } from './screens'

const Stack = createNativeStackNavigator<RouteParams>()

type ScreenProps = NativeStackScreenProps<RouteParams>
// The table can't know here which route's properties a component takes; each screen types its own.
// biome-ignore lint/suspicious/noExplicitAny: as above
type ScreenComponent = ComponentType<any>

const HEADER: NativeStackNavigationOptions = {
  headerStyle: { backgroundColor: colors.darkGreen },
  headerTintColor: colors.white,
  headerTitleStyle: { color: colors.white, fontWeight: '700' },
  headerBackTitle: '返回',
  contentStyle: { backgroundColor: colors.darkBg },
}

function Loading() {
  return (
    <View style={styles.middle}>
      <ActivityIndicator color={colors.gold} />
    </View>
  )
}

function NotBuiltYet({ route }: ScreenProps) {
  const { title } = screens[route.name as RouteName]
  return (
    <View style={styles.middle}>
      <Text style={styles.text}>{(typeof title === 'string' && title) || route.name}</Text>
    </View>
  )
}

/** What the first screen lists for now. A dish's page needs a dish. */
const built = (Object.keys(screens) as RouteName[])
  .filter((name) => screens[name].load && name !== 'Home' && name !== 'DishDetail')
  .map((name) => ({ name, title: String(screens[name].title || name) }))

/** The screen of a route, fetched when it first shows. */
function screenOf(name: RouteName): ScreenComponent {
  const { load } = screens[name]
  if (!load) return NotBuiltYet
  const Screen = lazy(async () => ({ default: await load() }))
  return (props: ScreenProps) => (
    <Suspense fallback={<Loading />}>
      <Screen {...props} {...(name === 'Home' && { entries: built })} />
    </Suspense>
  )
}

const routes = (Object.keys(screens) as RouteName[]).map((name) => ({ name, component: screenOf(name) }))

function optionsOf(name: RouteName, params: object | undefined): NativeStackNavigationOptions {
  const { title = '', options } = screens[name] as { title?: string | ((params: object) => string); options?: object }
  return { title: typeof title === 'function' ? title(params ?? {}) : title, ...options }
}

export function RootStack() {
  return (
    <Stack.Navigator initialRouteName="Home" screenOptions={HEADER}>
      {routes.map(({ name, component }) => (
        <Stack.Screen
          key={name}
          name={name}
          component={component}
          options={({ route }) => optionsOf(name, route.params)}
        />
      ))}
    </Stack.Navigator>
  )
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  text: { color: colors.muted, fontSize: 17 },
})
