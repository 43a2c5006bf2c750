import { DeviceEventEmitter, StatusBar, View } from 'react-native'
import { commands } from './textFields'

// Android's keyboard, for the test files that import this. Every view counts as one that fills its window.

const SCREEN = { width: 360, height: 640 }
export const KEYBOARD_HEIGHT = 260

interface Fiber {
  type: { displayName?: string } | null
  return: Fiber | null
}

export const keyboard = {
  up: false,
  /** The back key puts it away, and leaves the focus where it is. */
  show(up: boolean) {
    keyboard.up = up
    const endCoordinates = { screenY: SCREEN.height - KEYBOARD_HEIGHT }
    DeviceEventEmitter.emit(up ? 'keyboardDidShow' : 'keyboardDidHide', { endCoordinates })
  },
}

function isInWindow({ _reactInternals }: { _reactInternals: Fiber }) {
  let fiber: Fiber | null = _reactInternals
  while (fiber && fiber.type?.displayName !== 'Modal') fiber = fiber.return
  return fiber !== null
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
  measure: (tell: (...place: number[]) => void) => tell(0, 0, SCREEN.width, SCREEN.height, 0, 0),
  /** Counts from below the status bar, but in a window of its own, as a sheet's, from its upper edge. */
  measureInWindow(this: { _reactInternals: Fiber }, tell: (...place: number[]) => void) {
    tell(0, isInWindow(this) ? 0 : -(StatusBar.currentHeight ?? 0), SCREEN.width, SCREEN.height)
  },
})
