import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import {
  type AccessibilityActionEvent,
  Animated,
  PanResponder,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { MascotState } from '@/companion/mascot/mascotRules'
import { useDoujuanSkills } from '@/companion/skills/skillsStore'
import { to, useAnimatedValue } from '@/components/basic/animation'
import { DoujuanBubble } from '@/components/mascot/DoujuanBubble'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { useNight } from '@/lib/useNight'
import { nativeDriver } from '@/platform/views/driver'
import { paging } from '@/platform/views/paging'
import { type Bounds, bodyOf, boundsOf, type DoujuanFloatPos, keepSpot, nearestSpot, pointOf, readSpot } from './spot'
import { createTouch } from './touch'
import { withoutClick } from './withoutClick'

const HAPPY_MS = 1600
const BUBBLE_WIDTH = 210
/** Upright, the edge would cut its face in half. */
const LEAN = '13deg'
const LEAN_MS = 200
const ACTIONS = [{ name: 'activate' }, { name: 'longpress' }]

interface Props {
  /** Its height. */
  size?: number
  /** Kept free, beyond the safe insets. */
  bottomGap?: number
  topGap?: number
  /** The share of its body that shows at the edge. */
  peek?: number
  onPress?: () => void
  onLongPress?: () => void
  bubble?: string
  onBubblePress?: () => void
  state?: MascotState
  /** Each new number above 0 makes it happy for a moment. */
  happyKey?: number
  /** It slides out through its edge and takes no touches. */
  hidden?: boolean
}

/** The mascot, peeking in over a page from the edge where it was last put. */
export function DoujuanFloat({
  size = 92,
  bottomGap = 18,
  topGap = 90,
  peek = 0.5,
  onPress,
  onLongPress,
  bubble = '',
  onBubblePress = onPress,
  state,
  happyKey = 0,
  hidden = false,
}: Props) {
  const { width, height } = useWindowDimensions()
  const { top, bottom } = useSafeAreaInsets()
  const bounds = useMemo(
    () => boundsOf({ width, height, size, peek, top: top + topGap, bottom: bottom + bottomGap }),
    [width, height, size, peek, top, topGap, bottom, bottomGap],
  )
  const { side, position, grabbed, handlers } = useDrag(bounds, onPress, onLongPress)
  const happy = useHappy(happyKey)
  const night = useNight()
  const { unlocks } = useDoujuanSkills()

  const away = useAnimatedValue()
  useEffect(() => to(away, hidden ? 1 : 0, hidden ? 160 : 320).start(), [away, hidden])

  const body = bodyOf(size)
  const placed = useMemo(() => {
    const outwards = away.interpolate({ inputRange: [0, 1], outputRange: [0, side === 'left' ? -body : body] })
    return { transform: [{ translateX: Animated.add(position.x, outwards) }, { translateY: position.y }] }
  }, [away, position, side, body])
  const leaning = useLean(size, !grabbed)

  if (!side) return null
  const slotLeft = side === 'left' ? Math.round(body * (1 - peek)) + 4 : Math.round(body * peek) - BUBBLE_WIDTH - 4
  const act = ({ nativeEvent }: AccessibilityActionEvent) =>
    (nativeEvent.actionName === 'longpress' ? onLongPress : onPress)?.()
  // For the keyboard alone, whose clicks have a count of 0. The responder handles fingers and the mouse.
  const keys = { onClick: ({ nativeEvent }: { nativeEvent: { detail?: number } }) => nativeEvent.detail || onPress?.() }

  return (
    <View style={styles.layer}>
      <Animated.View style={[styles.mascot, placed, { pointerEvents: hidden ? 'none' : 'auto' }]}>
        {bubble ? (
          <View style={[styles.slot, { left: slotLeft, bottom: size }]}>
            <DoujuanBubble text={bubble} onPress={onBubblePress} align={side} />
          </View>
        ) : null}
        <View
          accessible
          focusable
          accessibilityRole="button"
          accessibilityLabel="豆卷：点一下跟它说话点餐，长按去聊天页"
          accessibilityActions={ACTIONS}
          onAccessibilityAction={act}
          hitSlop={6}
          style={paging.grip}
          {...handlers}
          {...keys}
        >
          <View style={side === 'right' && styles.mirrored}>
            <Animated.View style={leaning}>
              <DoujuanLive
                size={size}
                wear={unlocks}
                dance={unlocks.includes('dance')}
                state={state ?? (happy ? 'happy' : grabbed ? 'listening' : night ? 'sleepy' : 'idle')}
              />
            </Animated.View>
          </View>
        </View>
      </Animated.View>
    </View>
  )
}

/** Tilts the mascot forwards around its feet while `leans` is true. */
function useLean(size: number, leans: boolean) {
  const lean = useAnimatedValue(1)
  useEffect(() => to(lean, leans ? 1 : 0, LEAN_MS).start(), [lean, leans])
  return useMemo(() => {
    const rotate = lean.interpolate({ inputRange: [0, 1], outputRange: ['0deg', LEAN] })
    return { transform: [{ translateY: size / 2 }, { rotate }, { translateY: -size / 2 }] }
  }, [lean, size])
}

function useHappy(happyKey: number): boolean {
  const [over, setOver] = useState(0)
  useEffect(() => {
    if (!happyKey) return setOver(0)
    const timer = setTimeout(() => setOver(happyKey), HAPPY_MS)
    return () => clearTimeout(timer)
  }, [happyKey])
  return happyKey !== 0 && happyKey !== over
}

/** There is no `side` until the stored place is read, so that the mascot is never seen to jump there. */
function useDrag(bounds: Bounds, onPress?: () => void, onLongPress?: () => void) {
  const [spot, setSpot] = useState<DoujuanFloatPos | null>(null)
  const [grabbed, setGrabbed] = useState(false)
  const latest = useRef({ spot, bounds, onPress, onLongPress })
  latest.current = { spot, bounds, onPress, onLongPress }
  // Where it sits, or will when its spring has ended. Not always its spot: an interrupted drag leaves it anywhere.
  const point = useRef({ x: 0, y: 0 })

  const [{ position, touch, handlers }] = useState(() => {
    const position = new Animated.ValueXY()
    let from = point.current
    const touch = createTouch({
      tap: () => latest.current.onPress?.(),
      longPress: () => latest.current.onLongPress?.(),
      grab: setGrabbed,
      follow(dx, dy) {
        point.current = { x: from.x + dx, y: from.y + dy }
        position.setValue(point.current)
      },
      drop(dx, dy) {
        const nearest = nearestSpot({ x: from.x + dx, y: from.y + dy }, latest.current.bounds)
        const toValue = pointOf(nearest, latest.current.bounds)
        point.current = toValue
        Animated.spring(position, { toValue, friction: 7, tension: 70, useNativeDriver: nativeDriver }).start()
        setSpot(nearest)
        keepSpot(nearest)
      },
    })
    const { panHandlers } = PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant() {
        from = point.current
        touch.down()
      },
      onPanResponderMove: (_event, { dx, dy }) => touch.move(dx, dy),
      onPanResponderRelease(event, { dx, dy }) {
        withoutClick(event)
        touch.release(dx, dy)
      },
      onPanResponderTerminate: touch.interrupt,
    })
    return { position, touch, handlers: panHandlers }
  })

  useEffect(() => {
    void readSpot().then(setSpot)
    return touch.interrupt
  }, [touch])

  const known = spot !== null
  useLayoutEffect(() => {
    if (!known || !latest.current.spot) return
    point.current = pointOf(latest.current.spot, bounds)
    position.setValue(point.current)
  }, [known, bounds, position])

  return { side: spot?.side, position, grabbed, handlers }
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', inset: 0, overflow: 'hidden', pointerEvents: 'box-none' },
  mascot: { position: 'absolute', left: 0, top: 0 },
  // It is drawn facing right.
  mirrored: { transform: [{ scaleX: -1 }] },
  slot: { position: 'absolute', width: BUBBLE_WIDTH, pointerEvents: 'box-none' },
})
