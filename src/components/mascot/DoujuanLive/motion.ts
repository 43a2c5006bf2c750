import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { breathing, canLook, lookSide, nextLookDelay } from '@/companion/mascot/mascotRules'
import { easeInOut, easeOut, repeat, to, wave } from '@/components/basic/animation'
import { nativeDriver } from '@/platform/views/driver'

const easeIn = Easing.in(Easing.quad)

/** Plays one animation at a time: a new one ends the last, its pauses and way back included. */
function inTurn() {
  let current: Animated.CompositeAnimation | null = null
  return (next: Animated.CompositeAnimation | null) => {
    current?.stop()
    current = next
    next?.start()
  }
}

interface Motion {
  state: string
  level: number
  dance: boolean
  lively: boolean
  gaze?: { x: number }
  wobbleKey: number
  whisperKey: number
  reduced: boolean
  shown: boolean
}

const leanOf = (state: string, level: number) => {
  if (state === 'listening') return Math.min(1, 0.55 + 0.6 * level)
  if (state === 'thinking' || state === 'writing') return -1
  return state === 'sad' ? -0.6 : 0
}

const paceOf = (state: string) => {
  if (state === 'sleepy' || state === 'sad') return 1.6
  return state === 'energetic' ? 0.75 : 1
}

const newValues = () => ({
  breath: new Animated.Value(0),
  tilt: new Animated.Value(0),
  wiggle: new Animated.Value(0),
  glance: new Animated.Value(0),
  droop: new Animated.Value(0),
  hop: new Animated.Value(0),
  jump: new Animated.Value(0),
  wobble: new Animated.Value(0),
  whisper: new Animated.Value(0),
})
export type MotionValues = ReturnType<typeof newValues>

/**
 * Keeps the mascot alive. Endless motions and timers rest while nobody can see it; short ones play out.
 */
export function useMotion({ state, level, dance, lively, gaze, wobbleKey, whisperKey, reduced, shown }: Motion) {
  const [values] = useState(newValues)
  const [{ look, shake, stretch }] = useState(() => ({ look: inTurn(), shake: inTurn(), stretch: inTurn() }))
  const { breath, tilt, wiggle, glance, droop, hop, jump, wobble, whisper } = values
  const [sparkles, setSparkles] = useState(0)
  const moves = !reduced

  const breathMs = breathing(reduced).ms * paceOf(state)
  useEffect(() => {
    if (shown) return repeat(to(breath, 1, breathMs, wave), to(breath, 0, breathMs, wave))
  }, [shown, breathMs, breath])

  const lean = moves ? leanOf(state, level) : 0
  useEffect(() => {
    if (moves) Animated.spring(tilt, { toValue: lean, friction: 6, tension: 60, useNativeDriver: nativeDriver }).start()
    else tilt.setValue(0)
  }, [moves, lean, tilt])

  const droops = state === 'sad' || state === 'sleepy'
  useEffect(() => to(droop, droops ? 1 : 0, 600).start(), [droops, droop])

  const writes = moves && shown && state === 'writing'
  useEffect(() => {
    if (!writes) return
    const stop = repeat(to(wiggle, 1, 160), to(wiggle, -1, 160))
    return () => {
      stop()
      wiggle.setValue(0)
    }
  }, [writes, wiggle])

  const energetic = state === 'energetic'
  const hops = moves && shown && (lively || energetic)
  useEffect(() => {
    if (!hops) return
    const [wait, up, down] = energetic ? [1600, 160, 200] : [3200, 420, 520]
    const stop = repeat(Animated.delay(wait), to(hop, 1, up, easeOut), to(hop, 0, down, easeInOut))
    return () => {
      stop()
      hop.setValue(0)
    }
  }, [hops, energetic, hop])

  const happy = moves && state === 'happy'
  useEffect(() => {
    if (!happy) return
    setSparkles((count) => count + 1)
    const joy = Animated.parallel([
      Animated.sequence([
        to(jump, 1, 170, easeOut),
        to(jump, 0, 190, easeIn),
        to(jump, 0.6, 170, easeOut),
        to(jump, 0, 170, easeIn),
      ]),
      ...(dance
        ? [Animated.sequence([...[1, -1, 1, -1].map((side) => to(wiggle, side, 140)), to(wiggle, 0, 120)])]
        : []),
    ])
    joy.start()
    return () => {
      joy.stop()
      jump.setValue(0)
      wiggle.setValue(0)
    }
  }, [happy, dance, jump, wiggle])

  const mayLook = useEffectEvent(() => canLook(state))
  const glances = moves && shown
  useEffect(() => {
    if (!glances) return
    let timer: ReturnType<typeof setTimeout>
    const wait = () => {
      timer = setTimeout(() => {
        wait()
        if (!mayLook()) return
        look(
          Animated.sequence([to(glance, lookSide(), 420, easeOut), Animated.delay(900), to(glance, 0, 520, easeInOut)]),
        )
      }, nextLookDelay())
    }
    wait()
    return () => clearTimeout(timer)
  }, [glances, glance, look])

  useOnce(gaze, moves, ({ x }) => {
    if (!Number.isFinite(x)) return
    const toValue = Math.min(1, Math.max(-1, x))
    look(
      Animated.parallel(
        [
          Animated.spring(glance, { toValue, friction: 7, tension: 70, useNativeDriver: nativeDriver }),
          Animated.sequence([Animated.delay(2200), to(glance, 0, 700, easeInOut)]),
        ],
        // The way back ends a spring that may still tremble, and must not be stopped together with it.
        { stopTogether: false },
      ),
    )
  })

  useOnce(wobbleKey, moves, () => {
    const swings = [
      [1, 110],
      [-1, 160],
      [0.8, 150],
      [-0.6, 150],
      [0.4, 140],
      [-0.2, 130],
      [0, 120],
    ] as const
    shake(Animated.sequence(swings.map(([side, ms]) => to(wobble, side, ms, wave))))
  })

  useOnce(whisperKey, moves, () => {
    const ease = Easing.bezier(0.45, 0.05, 0.3, 1)
    stretch(Animated.sequence([to(whisper, 1, 1500, ease), Animated.delay(2300), to(whisper, 0, 1400, ease)]))
  })

  useEffect(() => {
    if (moves) return
    for (const play of [look, shake, stretch]) play(null)
    for (const value of [glance, wobble, whisper]) value.setValue(0)
  }, [moves, look, shake, stretch, glance, wobble, whisper])

  return { values, sparkles }
}

/** Plays once for each new value. One that comes while nothing may move is let go, not saved for later. */
function useOnce<T>(value: T | undefined, moves: boolean, play: (value: T) => void) {
  const seen = useRef<T>(undefined)
  useEffect(() => {
    if (value === seen.current) return
    seen.current = value
    if (value && moves) play(value)
  })
}
