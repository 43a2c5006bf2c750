import { NavigationRouteContext } from '@react-navigation/native'
import { type ComponentProps, useContext } from 'react'
// biome-ignore lint/style/noRestrictedImports: the one place that wraps it
import { Pressable as AnyPressable, type GestureResponderEvent, type NativeTouchEvent } from 'react-native'

const AGAIN_MS = 500
/** How near to its first press, in points, a finger that presses twice comes down again. */
const SAME_SPOT = 24

/** The last press that counted. */
let last = { button: null as unknown, screen: '', name: '', x: 0, y: 0, at: Number.NEGATIVE_INFINITY }

/** Whether the button that gets the press is the one that the person saw. */
function isMeant(event: GestureResponderEvent, screen: string, label?: string): boolean {
  const touch: Partial<NativeTouchEvent> & { detail?: number } = event?.nativeEvent ?? {}
  const { pageX: x, pageY: y, timestamp, detail } = touch
  // Keys and screen readers press a button, not a spot. A browser gives their clicks a place, but counts none.
  if (x === undefined || y === undefined || detail === 0) return true
  const button = event.currentTarget
  const name = label ?? button.textContent
  // When the press was made, not when a busy phone got round to it.
  const at = timestamp ?? event.timeStamp
  const again = Math.abs(at - last.at) < AGAIN_MS && Math.hypot(x - last.x, y - last.y) < SAME_SPOT
  // 再试一次 may have been away for a moment, and a button that counts changes its name. The 返回 of the screen below is
  // another button.
  const isSame = last.button === button || (name !== '' && last.name === name && last.screen === screen)
  if (again && !isSame) return false
  last = { button, screen, name, x, y, at }
  return true
}

/**
 * Every button of the app. A press often brings another button to its own spot, as a new screen does, and people
 * press twice. For half a second, a spot that was pressed therefore takes presses only for the same button.
 */
export function Pressable({ onPress, ...props }: ComponentProps<typeof AnyPressable>) {
  const label = props['aria-label'] ?? props.accessibilityLabel
  const screen = useContext(NavigationRouteContext)?.key ?? ''
  return <AnyPressable {...props} onPress={onPress && ((event) => isMeant(event, screen, label) && onPress(event))} />
}
