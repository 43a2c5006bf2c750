import { createNativeStackNavigator, type NativeStackNavigationOptions } from '@react-navigation/native-stack'
import { colors } from '@/constants/theme'
import type { RouteName, RouteParams } from '@/services/navigation'
import { RouteScreen } from './RouteScreen'
import { screens } from './screens'

const Stack = createNativeStackNavigator<RouteParams>()

const HEADER: NativeStackNavigationOptions = {
  headerStyle: { backgroundColor: colors.darkGreen },
  headerTintColor: colors.white,
  headerTitleStyle: { color: colors.white, fontWeight: '700' },
  headerBackTitle: '返回',
  contentStyle: { backgroundColor: colors.darkBg },
  // Unset, from iOS 26 on any move to the right closes the screen, as a drag of the reader's knob.
  fullScreenGestureEnabled: false,
}

const ROUTES = Object.keys(screens) as RouteName[]

function optionsOf(name: RouteName, params: object | undefined): NativeStackNavigationOptions {
  const { title = '', options } = screens[name] as { title?: string | ((params: object) => string); options?: object }
  return { title: typeof title === 'function' ? title(params ?? {}) : title, ...options }
}

export function RootStack() {
  return (
    <Stack.Navigator initialRouteName="Home" screenOptions={HEADER}>
      {ROUTES.map((name) => (
        <Stack.Screen
          key={name}
          name={name}
          component={RouteScreen}
          options={({ route }) => optionsOf(name, route.params)}
        />
      ))}
    </Stack.Navigator>
  )
}
