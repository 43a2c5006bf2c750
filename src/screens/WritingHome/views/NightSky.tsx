/*
 * Draws stars that brighten and dim and hearts that float up, with places, sizes and timings taken
 * from between. They are chosen once, in the first render, as pose lists that Drifting repeats.
 * With reduce set, the same stars and hearts stand still in one pose.
 */
import { memo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { wave } from '@/components/basic/animation'
import { Icon } from '@/components/basic/Icon'
import { useScreenShown } from '@/components/basic/useScreenShown'
import type { Pose } from '@/platform/views/contract'
import { Drifting } from '@/platform/views/Drifting'
import { between } from '../stage/stage'
import { circle } from './stageStyles'

const STARS = 26
const HEARTS = 7
const HEART_TINTS = ['#F7B6C2', '#F4D08A', '#F29CA8', '#FFE0B8']

/** Enough for the eye to see a curve. */
const TWINKLE_STEPS = 12
/**
 * The argument of wave climbs from 0 to 1 at half the cycle and falls back to 0, so the first and
 * last poses are equal and the loop has no jump.
 */
const TWINKLE = Array.from({ length: TWINKLE_STEPS + 1 }, (_, step): Pose => {
  const at = step / TWINKLE_STEPS
  return { at, opacity: 0.25 + 0.75 * wave(1 - Math.abs(2 * at - 1)) }
})

const heartAt = (at: number, opacity: number): Pose => ({
  at,
  opacity,
  y: 20 - 130 * at,
  scale: 0.6 + 0.4 * at,
  turn: -8 + 16 * at,
})
/**
 * Opacity is 0 at both ends, which hides the leap from y -110 back to 20 when the cycle starts
 * again.
 */
const RISE = [heartAt(0, 0), heartAt(0.15, 0.85), heartAt(0.7, 0.7), heartAt(1, 0)]

const standing = (pose: Omit<Pose, 'at'>) => [0, 1].map((at) => ({ ...pose, at }))
const STILL_STAR = standing({ opacity: 0.7 })
/**
 * Stands where a rising heart is at 0.3 of its way: y is -19, and 0.81 is what RISE gives between
 * 0.85 and 0.7.
 */
const STILL_HEART = standing(heartAt(0.3, 0.81))

/** The pause is part of the cycle, so that the whole of it repeats without the script. */
function afterPause(pause: number, move: number, poses: Pose[]) {
  const ms = pause + move
  // Squeezes the poses into the time after the pause. With a pause of 2000 and a move of 8000, at
  // 0 becomes 0.2 and 0.15 becomes 0.32; the extra first pose holds until then.
  const later = poses.map((pose) => ({ ...pose, at: (pause + pose.at * move) / ms }))
  return { ms, poses: [{ ...poses[0], at: 0 }, ...later] }
}

const placeAt = (x: number, y: number) => ({ position: 'absolute', left: `${x}%`, top: `${y}%` }) as const

const scatter = () => ({
  stars: Array.from({ length: STARS }, (_, key) => ({
    key,
    style: [styles.star, placeAt(between([0, 96]), between([2, 46])), circle(between([1.5, 4]))],
    ...afterPause(between([0, 3000]), between([2000, 5000]), TWINKLE),
  })),
  hearts: Array.from({ length: HEARTS }, (_, key) => ({
    key,
    style: placeAt(between([6, 90]), between([22, 52])),
    size: between([11, 20]),
    tint: HEART_TINTS[key % HEART_TINTS.length] ?? '',
    ...afterPause(between([0, 8000]), between([7000, 12_000]), RISE),
  })),
})

/** Twinkling stars and rising hearts; nothing by day. */
export const NightSky = memo(function NightSky({ night, reduce }: { night: boolean; reduce: boolean }) {
  // Passing the function itself makes React call it only once. It also stands before the return
  // for day, so the same sky comes back with the night.
  const [{ stars, hearts }] = useState(scatter)
  const playing = useScreenShown() && !reduce
  if (!night) return null
  return (
    <View aria-hidden style={[StyleSheet.absoluteFill, styles.untouched]}>
      {stars.map(({ key, style, poses, ms }) => (
        <Drifting key={key} loop playing={playing} poses={reduce ? STILL_STAR : poses} ms={ms} style={style} />
      ))}
      {hearts.map(({ key, style, poses, ms, size, tint }) => (
        <Drifting key={key} loop playing={playing} poses={reduce ? STILL_HEART : poses} ms={ms} style={style}>
          <Icon name="heart" size={size} color={tint} />
        </Drifting>
      ))}
    </View>
  )
})

const styles = StyleSheet.create({
  untouched: { pointerEvents: 'none' },
  star: { backgroundColor: '#FFF3D6' },
})
