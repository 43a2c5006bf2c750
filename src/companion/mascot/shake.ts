import { useEffect, useEffectEvent } from 'react'
import { fixedLine } from '@/lib/fixedLine'
import { appStates } from '@/platform/appStates'
import type { Acceleration, AppStateName, Unsubscribe } from '@/platform/contract'
import { motion } from '@/platform/motion'
import { pickAnother } from './pickAnother'

// Shaking the phone makes the mascot dizzy.

const SAMPLE_MS = 60

export const SHAKE_LINES = [
  fixedLine('主人不要晃手机，我好晕呀！'),
  fixedLine('哎哟哎哟，头晕了～主人轻点晃。'),
  fixedLine('别晃别晃，我站不稳啦！'),
  fixedLine('主人！再晃我要从手机里掉出来了。'),
] as const

/** `previous` is the line as it was given here, before the form of address went into it. */
export const shakeLine = (previous = '', random = Math.random) => pickAnother(SHAKE_LINES, previous, random)

export interface ShakeDetector {
  /** True when this sample completes a shake. */
  feed(sample: Partial<Acceleration> & { t?: number }): boolean
  /** Forgets the shaking so far, but not the last shake. */
  reset(): void
}

/**
 * A sample is strong when it is more than `threshold` g away from rest. A shake is `minMs` of strong samples,
 * none more than `gapMs` after the other: a bump or a step is none.
 */
export function createShakeDetector({
  threshold = 0.9,
  minMs = 600,
  gapMs = 250,
  cooldownMs = 8000,
} = {}): ShakeDetector {
  let run: { from: number; to: number } | null = null
  let shookAt = Number.NEGATIVE_INFINITY
  return {
    feed({ x = 0, y = 0, z = 0, t = Date.now() }) {
      const strong = Math.abs(Math.hypot(x, y, z) - 1) > threshold
      if (!strong) return false
      run = { from: run && t - run.to <= gapMs ? run.from : t, to: t }
      if (t - run.from < minMs || t - shookAt < cooldownMs) return false
      shookAt = t
      run = null
      return true
    },
    reset() {
      run = null
    },
  }
}

/** Tells each shake until the returned function is called. The sensor runs only while the app is in front. */
export function watchShake(onShake: () => void): Unsubscribe {
  const detector = createShakeDetector()
  let stopSensor: Unsubscribe | null = null

  const rest = () => {
    stopSensor?.()
    stopSensor = null
    detector.reset()
  }
  const follow = (state: AppStateName) => {
    if (state !== 'active') return rest()
    stopSensor ??= motion.watch(SAMPLE_MS, (sample) => {
      if (detector.feed(sample)) onShake()
    })
  }

  follow(appStates.current())
  const stopFollowing = appStates.onChange(follow)
  return () => {
    stopFollowing()
    rest()
  }
}

export function useShake(enabled: boolean, onShake: () => void): void {
  const shaken = useEffectEvent(onShake)
  useEffect(() => (enabled ? watchShake(() => shaken()) : undefined), [enabled])
}
