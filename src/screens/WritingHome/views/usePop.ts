import { useLayoutEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { to } from '@/components/basic/animation'
import { nativeDriver } from '@/platform/views/driver'

// How a line leaves the mouth: thought dots first, then the bubble among a few puffs. Places are in bubble units.

const DOTS = [
  { x: 18, y: -8, size: 6 },
  { x: 34, y: -32, size: 8 },
  { x: 42, y: -60, size: 10 },
  { x: 40, y: -92, size: 13 },
]
const PUFFS = [
  { x: -10, y: -40 },
  { x: 30, y: -55 },
  { x: 12, y: -70 },
  { x: 45, y: -30 },
  { x: -25, y: -60 },
]

/** The mascot leans forward before anything leaves its mouth. */
const THOUGHT_MS = 1300

const newValues = () => ({
  flight: new Animated.Value(1),
  dots: DOTS.map((dot) => ({ ...dot, value: new Animated.Value(0) })),
  puffs: PUFFS.map((puff) => ({ ...puff, value: new Animated.Value(0) })),
})
export type Pop = ReturnType<typeof newValues>

const after = (ms: number, ...moves: Animated.CompositeAnimation[]) => Animated.sequence([Animated.delay(ms), ...moves])

const popOf = ({ flight, dots, puffs }: Pop, start: number) =>
  Animated.parallel(
    [
      after(start + 300, to(flight, 1, 2200, Easing.bezier(0.3, 0.6, 0.3, 1))),
      ...dots.map(({ value }, i) =>
        after(
          start + 120 * i,
          Animated.spring(value, { toValue: 1, friction: 5, tension: 90, useNativeDriver: nativeDriver }),
          after(2600 - 120 * i, to(value, 0, 600)),
        ),
      ),
      ...puffs.map(({ value }, i) =>
        after(start + 400 + 320 * i, to(value, 1, 2400 + 120 * i, Easing.bezier(0.25, 0.5, 0.3, 1))),
      ),
    ],
    { stopTogether: false },
  )

/** Plays anew for each key. While nothing may move, the bubble stands in its place, alone. */
export function usePop(popKey: number, moves: boolean, hurried: boolean): Pop {
  const [pop] = useState(newValues)
  // Before the paint: the new line must not flash up in its place first.
  // biome-ignore lint/correctness/useExhaustiveDependencies: again for each key
  useLayoutEffect(() => {
    pop.flight.setValue(moves ? 0 : 1)
    for (const { value } of [...pop.dots, ...pop.puffs]) value.setValue(0)
    if (!moves) return
    const playing = popOf(pop, hurried ? 0 : THOUGHT_MS)
    playing.start()
    return () => playing.stop()
  }, [pop, popKey, moves, hurried])
  return pop
}
