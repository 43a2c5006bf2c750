/*
 * Shows the mascot's current line in a bubble above its head, with the dots and puffs that lead up
 * to it. The lines store gives the words, and a new pop key makes usePop play its animated values,
 * which are only mapped to styles here. Places are reckoned from footing.settled, and the bubble's
 * measured height then decides whether it must sit lower.
 */
import { memo, useMemo, useState } from 'react'
import { Animated, type LayoutChangeEvent, StyleSheet, Text, View } from 'react-native'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { wave } from '@/components/basic/animation'
import { Pressable } from '@/components/basic/Pressable'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { useStore } from '@/lib/store'
import { Drifting } from '@/platform/views/Drifting'
import { rowsOf } from '../rows'
import type { Stage } from '../stage/stage'
import { circle, stageStylesOf } from './stageStyles'
import { type Footing, LISTENING_SCALE } from './useFooting'
import { type Pop, usePop } from './usePop'

/** The figure was drawn for a mascot of this height, and grows with it. */
const DRAWN_FOR = 267
/**
 * The least distance from the stage's top to the bubble.
 */
const HIGHEST = 6
const NARROWEST = 296
const PUFF = 12
/** Round ends for a line or three; a longer text needs its corners. */
const CORNER = 44

const BOB_MS = 4500
/**
 * The argument of wave is 0 at steps 0 and 12 and 1 at step 6, so the bob ends where it began and
 * can loop.
 */
const BOB = Array.from({ length: 13 }, (_, step) => ({ at: step / 12, y: -3 * wave(1 - Math.abs(step / 6 - 1)) }))

const along = (value: Animated.Value, inputRange: number[], outputRange: number[]) =>
  value.interpolate({ inputRange, outputRange })

/**
 * flight goes from 0 at the mouth to 1 at rest, and dx and dy lead from the resting place back to
 * the mouth. With dy of 100, y runs 100, 45, -3, 0: the bubble overshoots a little, in place and
 * size, before it settles.
 */
function flightStyle(flight: Animated.Value, dx: number, dy: number) {
  return {
    opacity: along(flight, [0, 0.2, 1], [0, 0.9, 1]),
    transform: [
      { translateX: along(flight, [0, 0.45, 1], [dx, 0.45 * dx, 0]) },
      { translateY: along(flight, [0, 0.45, 0.82, 1], [dy, 0.45 * dy, -3, 0]) },
      { scale: along(flight, [0, 0.45, 0.82, 1], [0.08, 0.55, 1.02, 1]) },
    ],
  }
}

interface Props {
  stage: Stage
  footing: Footing
  night: boolean
  reduce: boolean
}

/** What the mascot says. Each new line flies up from its mouth, and bobs there. */
export function WhisperBubble({ stage, footing, night, reduce }: Props) {
  const { text, say, talk, hurried, pop: popKey } = useStore(stage.lines)
  const moves = useScreenShown() && !reduce
  // Outside 'idle' a line stands in place at once. The flag also restarts usePop's effect, so the
  // current line plays again when the screen is shown anew or talk returns to idle.
  const pop = usePop(popKey, moves && talk === 'idle', hurried)
  const stageStyles = stageStylesOf(night)

  const { size, feet } = footing.settled
  const unit = size / DRAWN_FOR
  // settled knows only the fit, so the listening scale is added here. With feet at 500 and a size
  // of 200 the head is at 300, or at 276 during 'rec'.
  const head = feet - size * (talk === 'rec' ? LISTENING_SCALE : 1)
  const [mouthX, mouthY] = [0.005 * size, 0.164 * size]
  // Grows with the mascot between two limits, and the stage's width has the last word. A size of
  // 350 asks for about 388, but a stage of 390 allows 366.
  const width = Math.min(Math.max(0.9 * size + 56 * unit, NARROWEST), footing.width - 24)
  const flying = useMemo(() => flightStyle(pop.flight, mouthX, mouthY + 52 * unit), [pop, mouthX, mouthY, unit])

  // It grows upwards from above the head, and only where that would lead off the stage, downwards.
  const [height, setHeight] = useState(0)
  // Layout takes no account of transforms, so the height is right even in mid-flight. A height of
  // 0 is passed over, and the last real one stays.
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
    void (layout.height && setHeight(Math.round(layout.height)))
  // With a unit of 1 and a height of 120, a head at 300 puts the lower edge at 270. A head at 120
  // would give 90, so 126 wins and the bubble reaches down over the head.
  const lowerEdge = Math.max(head - 30 * unit, HIGHEST + height)

  // The outer box ends at lowerEdge and the bubble is pinned to its bottom. The row keys allow for
  // two rows at most.
  return (
    <>
      <Trail pop={pop} left={footing.width / 2 + mouthX} top={head + mouthY} unit={unit} night={night} />
      <View style={[styles.above, { height: lowerEdge }]}>
        <Animated.View onLayout={measure} style={[styles.band, { width }, flying]}>
          <Drifting loop playing={moves} poses={BOB} ms={BOB_MS}>
            <Pressable
              accessibilityRole="button"
              accessibilityLabel={say ? `${text} ${say}` : text}
              onPress={stage.tapBubble}
              style={[
                styles.oval,
                { backgroundColor: stageStyles.bubble, borderColor: stageStyles.rim, boxShadow: stageStyles.shadow },
              ]}
            >
              {rowsOf(text).map((row, index) => (
                <Text key={index ? 'second' : 'first'} style={[styles.line, { color: stageStyles.ink }]}>
                  {row}
                </Text>
              ))}
              {say !== '' && (
                <Text style={[styles.offer, { color: stageStyles.warm, backgroundColor: stageStyles.offer }]}>
                  「{say}」
                </Text>
              )}
              <AiGenLabel dark={night} style={styles.label} />
            </Pressable>
          </Drifting>
        </Animated.View>
      </View>
    </>
  )
}

/**
 * pop stays the same object and the rest are plain values, so memo spares the trail a render when
 * only the words or the measured height change.
 */
interface TrailProps {
  pop: Pop
  /** The mouth, on the stage. */
  left: number
  top: number
  unit: number
  night: boolean
}

/** Dots and puffs. They pass behind the bubble's words, and the dots also behind the face, where they would be spots. */
const Trail = memo(function Trail({ pop, left, top, unit, night }: TrailProps) {
  const stageStyles = stageStylesOf(night)
  // Takes an offset from the mouth to the corner of a circle centred there. With the mouth at 200,
  // 300, an offset of 18, -8 and a size of 6 give left 215 and top 289.
  const centred = (x: number, y: number, size: number) => ({
    ...circle(size),
    left: left + x - size / 2,
    top: top + y - size / 2,
  })
  // y can serve as the key because it differs within each list. Dots grow with the unit, while
  // puffs start from a fixed size and only their way is scaled.
  return (
    <>
      {pop.dots.map(({ x, y, size, value }) => (
        <Animated.View
          key={y}
          style={[
            styles.dot,
            centred(x * unit, y * unit, size * unit),
            {
              backgroundColor: stageStyles.bubble,
              borderColor: stageStyles.rim,
              opacity: value,
              transform: [{ scale: value }],
            },
          ]}
        />
      ))}
      {pop.puffs.map(({ x, y, value }) => (
        <Animated.View
          key={y}
          style={[
            styles.puff,
            centred(0, 0, PUFF),
            {
              backgroundColor: stageStyles.puff,
              opacity: along(value, [0, 0.25, 1], [0, 0.75, 0]),
              transform: [
                { translateX: along(value, [0, 1], [0, x * unit]) },
                { translateY: along(value, [0, 1], [0, y * unit]) },
                { scale: along(value, [0, 1], [0.4, 2.2]) },
              ],
            },
          ]}
        />
      ))}
    </>
  )
})

/**
 * A corner of 44 makes full round ends up to a height of 88; beyond that the sides run straight
 * between the corners.
 */
const styles = StyleSheet.create({
  above: { position: 'absolute', top: 0, width: '100%', alignItems: 'center', pointerEvents: 'box-none' },
  band: { position: 'absolute', bottom: 0, alignItems: 'center', pointerEvents: 'box-none' },
  oval: {
    minHeight: 78,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 22,
    paddingTop: 11,
    paddingBottom: 9,
    borderRadius: CORNER,
    borderWidth: 1,
  },
  line: { fontSize: 15, lineHeight: 22, textAlign: 'center' },
  offer: {
    marginTop: 4,
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: 12,
    fontSize: 15,
    lineHeight: 20,
    fontWeight: '700',
  },
  label: { alignSelf: 'center', marginTop: 5, paddingVertical: 1, borderWidth: 0, backgroundColor: 'transparent' },
  dot: { position: 'absolute', zIndex: -1, borderWidth: 1, pointerEvents: 'none' },
  puff: { position: 'absolute', pointerEvents: 'none' },
})
