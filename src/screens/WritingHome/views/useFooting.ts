import { useEffect, useMemo, useState } from 'react'
import { type LayoutChangeEvent, useWindowDimensions } from 'react-native'
import { easeInOut, to, useAnimatedValue } from '@/components/basic/animation'

/** It comes closer while the user speaks. */
export const LISTENING_SCALE = 1.12
/** Between the mascot's feet and what is below them. */
const FOOT_ROOM = 20
/** Above its head: a bubble of two lines, and the way up to it. */
const BUBBLE_ROOM = 122
/** Above the bubble: two titles, and a little way to rise. */
const TITLE_ROOM = 58
const BUBBLE_PADDING = 6
const SMALLEST_FIT = 0.5
/** Beside the first meeting's chips. On the smallest phones it would else stand behind its own bubble. */
const SMALLEST_MEETING_FIT = 0.35
const MOVE_MS = 320

const mascotSize = (windowHeight: number) =>
  Math.round(Math.min(windowHeight * (windowHeight < 860 ? 0.36 : 0.44), 390))

/**
 * Where the mascot stands. It steps up for the first meeting's chips, and back where a short screen would leave the
 * bubble and the titles no room; both are moves on the driver, not new layouts.
 */
export function useFooting(meeting: boolean) {
  const size = mascotSize(useWindowDimensions().height)
  const [area, setArea] = useState({ y: 0, width: 0, height: 0 })
  const [chips, setChips] = useState(0)

  const floor = area.height - FOOT_ROOM
  const lift = meeting ? chips : 0
  const room = floor - BUBBLE_ROOM - (meeting ? chips : TITLE_ROOM)
  const smallest = meeting ? SMALLEST_MEETING_FIT : SMALLEST_FIT
  const fit = area.width ? Math.max(smallest, Math.min(1, room / size)) : 1

  const y = useAnimatedValue()
  const scale = useAnimatedValue(1)
  useEffect(() => to(y, -lift, MOVE_MS, easeInOut).start(), [y, lift])
  useEffect(() => to(scale, fit, MOVE_MS, easeInOut).start(), [scale, fit])
  const lifted = useMemo(() => ({ transform: [{ translateY: y }] }), [y])

  return {
    size,
    width: area.width,
    /** The stage's upper edge on the screen. */
    top: area.y,
    /** From the stage's top to the feet, before any lift. */
    floor,
    lifted,
    scale,
    /** Where all moves end: the mascot's height, and its feet from the stage's top. */
    settled: { size: size * fit, feet: floor - lift },
    /** Down to here, on the screen, a title hides none of the bubble's words. */
    skyBottom: area.y + floor - size * fit - BUBBLE_ROOM + BUBBLE_PADDING,
    // A covered screen has no size.
    onStageLayout: ({ nativeEvent: { layout } }: LayoutChangeEvent) => void (layout.width && setArea(layout)),
    onChipsLayout: ({ nativeEvent: { layout } }: LayoutChangeEvent) => void (layout.width && setChips(layout.height)),
  }
}

export type Footing = ReturnType<typeof useFooting>
