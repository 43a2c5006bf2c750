import { NavigationRouteContext } from '@react-navigation/native'
import { type ComponentProps, useContext } from 'react'
// biome-ignore lint/style/noRestrictedImports: the one place that wraps it
import { Pressable as AnyPressable, type GestureResponderEvent } from 'react-native'
import { isMeant } from '@/lib/isMeant'

/** The same `onPress` without the presses that were meant for another button. */
export function useMeant(onPress: (event: GestureResponderEvent) => void, label?: string) {
  const screen = useContext(NavigationRouteContext)?.key ?? ''
  return (event: GestureResponderEvent) => isMeant(event, screen, label) && onPress(event)
}

/** Every button of the app. */
export function Pressable({ onPress, ...props }: ComponentProps<typeof AnyPressable>) {
  const press = useMeant((event) => onPress?.(event), props['aria-label'] ?? props.accessibilityLabel)
  return <AnyPressable {...props} onPress={onPress && press} />
}
