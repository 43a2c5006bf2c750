import { DeviceEventEmitter, StyleSheet, View } from 'react-native'
import { commands } from './textFields'

// Android's keyboard, for the test files that import this. Every view counts as one that fills its window.

const SCREEN = { width: 360, height: 640 }
export const KEYBOARD_HEIGHT = 260

export const keyboard = {
  up: false,
  /** The back key puts it away, and leaves the focus where it is. */
  show(up: boolean) {
    keyboard.up = up
    const endCoordinates = { screenY: SCREEN.height - KEYBOARD_HEIGHT }
    DeviceEventEmitter.emit(up ? 'keyboardDidShow' : 'keyboardDidHide', { endCoordinates })
  },
}

const { focus, blur } = commands
Object.assign(commands, {
  focus(field: Parameters<typeof focus>[0]) {
    focus(field)
    keyboard.show(true)
  },
  blur(field: Parameters<typeof blur>[0]) {
    blur(field)
    keyboard.show(false)
  },
})

Object.assign(View.prototype, {
  /** Counts from the window's upper edge, and with the view's own `translateY`. */
  measureInWindow(this: View, tell: (...place: number[]) => void) {
    const { transform } = StyleSheet.flatten(this.props.style) ?? {}
    const moved = Array.isArray(transform) ? transform.find((step) => 'translateY' in step) : undefined
    tell(0, moved?.translateY ?? 0, SCREEN.width, SCREEN.height)
  },
})
