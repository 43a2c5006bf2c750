/*
 * Shows the mascot as large as its room allows, with a sign of the current phase below it and the
 * basket in the corner. The wished height comes from the window and the look, and `useFit` turns
 * it and the measured room into the style around the mascot. `Mascot` and `PhaseSign` each
 * subscribe to the values they draw, so the area itself doesn't follow the face's state. Touches
 * go the other way, back into `face`, as a gaze, a touched part or a route.
 */
import { Animated, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { useDoujuanSkills } from '@/companion/skills/skillsStore'
import { bodyOf, type Face, type Phase } from '@/companion/turn/face/face'
import { quietSessionOn } from '@/companion/turn/quietSession'
import { BasketCorner } from '@/components/food/BasketCorner'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { useFit } from '@/components/mascot/useFit'
import { useStore } from '@/lib/store'
import type { FaceLook } from './faceLook'
import { Bounce, Stage } from './Stage/Stage'

interface Props {
  face: Face
  look: FaceLook
}

const GREY = '#d8d2c0'
/**
 * A phase without a label leaves the text empty, but its style has a fixed height, so the mascot's
 * room stays the same when a label comes or goes.
 */
const SIGNS: Record<Phase, { dot: string; label?: string }> = {
  boot: { dot: GREY },
  hearing: { dot: '#E8A33D', label: '听到了……' },
  thinking: { dot: GREY, label: '想一下' },
  speaking: { dot: '#1f2d20' },
  off: { dot: GREY },
}

const LEAN_IN = 0.6

/** The mascot, in whatever height the talk below leaves. */
export function StageArea({ face, look }: Props) {
  const window = useWindowDimensions()
  // The smaller of 62% of the window's height and the height of a 9 to 16 box with 16 free on
  // either side. A window of 390 by 844 gives min(523, 636) = 523, and the look's scale is applied
  // after that.
  const height = Math.min(0.62 * window.height, ((window.width - 32) * 16) / 9) * look.scale
  const { fitted, onLayout } = useFit(height)

  return (
    <View
      style={styles.area}
      onStartShouldSetResponderCapture={({ nativeEvent }) => {
        // Zero in the middle of the window, negative to the left: at a width of 400, a touch at
        // 280 gives 80 / 160 = 0.5, and one at the edge 1.25. The handler then returns false, so
        // the touch still reaches the buttons on the mascot and the basket.
        face.lookAt((nativeEvent.pageX - window.width / 2) / (0.4 * window.width))
        return false
      }}
    >
      <View key={height} onLayout={onLayout} style={styles.room}>
        <View style={[styles.place, { alignItems: look.align }]}>
          <Animated.View style={fitted}>
            <Mascot face={face} height={height} />
          </Animated.View>
        </View>
      </View>
      <PhaseSign face={face} look={look} />
      <BasketCorner showAsk={false} style={styles.basket} onOpen={() => face.go({ route: 'Cart' })} />
    </View>
  )
}

/**
 * A change of face draws this again, so `quietSessionOn()` is asked anew just when a dance may
 * begin; `ClipLayer` then keeps that answer for the whole take.
 */
function Mascot({ face, height }: { face: Face; height: number }) {
  const width = (height * 9) / 16
  const { unlocks } = useDoujuanSkills()
  const shownFace = useStore(face.state, (view) => view.face)
  const body = useStore(face.state, bodyOf)
  const gaze = useStore(face.state, (view) => view.gaze)
  const wobbleKey = useStore(face.state, (view) => view.wobbleKey)
  const bounceKey = useStore(face.state, (view) => view.bounceKey)
  return (
    <Bounce bounceKey={bounceKey}>
      <DoujuanLive
        width={width}
        height={height}
        shadow={false}
        state={body}
        level={body === 'listening' ? LEAN_IN : 0}
        dance={unlocks.includes('dance')}
        gaze={gaze}
        wobbleKey={wobbleKey}
      >
        <Stage
          face={shownFace}
          width={width}
          height={height}
          mouth={face.mouth}
          muted={quietSessionOn()}
          onTouch={face.touch}
        />
      </DoujuanLive>
    </Bounce>
  )
}

function PhaseSign({ face, look }: Props) {
  const phase = useStore(face.state, (view) => view.phase)
  const { dot, label } = SIGNS[phase]
  return (
    <View testID={`face-${phase}`} style={styles.sign}>
      <View style={[styles.dot, { backgroundColor: look.dark && phase === 'speaking' ? look.ink : dot }]} />
      <Text accessibilityLiveRegion="polite" style={[styles.label, { color: look.dim }]}>
        {label}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  // The basket always has its place, and the mascot a little air to breathe and hop in.
  area: { flex: 1, minHeight: 76 },
  room: { flex: 1, minHeight: 0, marginTop: 16 },
  place: { position: 'absolute', inset: 0, justifyContent: 'center', paddingHorizontal: 12 },
  sign: { alignItems: 'center', gap: 3, paddingTop: 4 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  label: { height: 18, fontSize: 13, lineHeight: 18 },
  basket: { position: 'absolute', right: 16, bottom: 8 },
})
