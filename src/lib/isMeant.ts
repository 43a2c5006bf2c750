const AGAIN_MS = 500
/** How near to its first press, in points, a finger that presses twice comes down again. */
const SAME_SPOT = 24

/** The last press that counted. */
let last = { button: null as unknown, screen: '', name: '', x: 0, y: 0, at: Number.NEGATIVE_INFINITY }

interface Press {
  currentTarget: { textContent: string | null }
  /** A touch on a phone, a click in a browser. */
  nativeEvent?: { pageX?: number; pageY?: number; timestamp?: number; timeStamp?: number; detail?: number }
}

/**
 * Whether the button that gets the press is the one that the person saw. A press often brings another button to its own
 * spot, as a new screen does, and people press twice. For half a second, a spot that was pressed therefore takes presses
 * only for the same button.
 */
export function isMeant(event: Press, screen: string, label?: string): boolean {
  const { pageX: x, pageY: y, timestamp, timeStamp = 0, detail } = event?.nativeEvent ?? {}
  // Keys and screen readers press a button, not a spot. A browser gives their clicks a place, but counts none.
  if (x === undefined || y === undefined || detail === 0) return true
  const button = event.currentTarget
  const name = label ?? button.textContent ?? ''
  // When the press was made, not when a busy phone got round to it.
  const at = timestamp ?? timeStamp
  const again = Math.abs(at - last.at) < AGAIN_MS && Math.hypot(x - last.x, y - last.y) < SAME_SPOT
  // 再试一次 may have been away for a moment, and a button that counts changes its name. The 返回 of the screen below is
  // another button.
  const isSame = last.button === button || (name !== '' && last.name === name && last.screen === screen)
  if (again && !isSame) return false
  last = { button, screen, name, x, y, at }
  return true
}
