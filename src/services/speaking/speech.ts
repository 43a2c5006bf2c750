import { quietly } from '@/lib/quietly'
import type { AudioPlayer } from '@/platform/sound/contract'

// Decides which players may sound together, and measures the one that speaks, so that the mascot's
// mouth can follow the voice.

/** What the arbiter asks of a player. */
export type ClaimingPlayer = Pick<AudioPlayer, 'pause' | 'setSampling' | 'onSamples'>

export interface SpeechClaim {
  player: ClaimingPlayer
  owner: string
  /** A background sound, which leaves its own owner's voice alone. */
  ambient: boolean
}

const SILENT_AFTER_MS = 350
const FIRST_PEAK = 0.08

let claims: SpeechClaim[] = []

let metered: ClaimingPlayer | null = null
let stopSamples: (() => void) | null = null
let raw = 0
let peak = FIRST_PEAK
let heardAt = 0

function hear(frames: ArrayLike<number>) {
  if (!frames.length) return
  let sum = 0
  let count = 0
  for (let index = 0; index < frames.length; index += 4) {
    const frame = frames[index] ?? 0
    sum += frame * frame
    count++
  }
  raw = Math.sqrt(sum / count)
  peak = Math.max(peak * 0.995, raw)
  heardAt = Date.now()
}

function stopMeter() {
  const player = metered
  metered = null
  quietly(() => stopSamples?.())
  stopSamples = null
  quietly(() => player?.setSampling?.(false))
  raw = 0
  heardAt = 0
}

function startMeter(player: ClaimingPlayer) {
  stopMeter()
  if (!player.setSampling || !player.onSamples) return
  metered = player
  peak = FIRST_PEAK
  try {
    player.setSampling(true)
    stopSamples = player.onSamples(hear)
  } catch {
    stopMeter()
  }
}

/** Drops the claims before it pauses their players, so that a player may release itself when paused. */
function silence(dropped: SpeechClaim[]) {
  claims = claims.filter((claim) => !dropped.includes(claim))
  for (const { player } of dropped) quietly(() => player.pause())
}

export const speech = {
  /** To be asked just before a player plays; it plays only when the answer is true. */
  claim(player: ClaimingPlayer | null | undefined, owner = 'app', { ambient = false } = {}): boolean {
    if (!player) return false
    claims = claims.filter((claim) => claim.player !== player)
    silence(claims.filter((claim) => claim.owner !== owner || !(claim.ambient || ambient)))
    claims = [...claims, { player, owner, ambient }]
    if (!ambient) startMeter(player)
    return true
  },

  release(player: ClaimingPlayer | null | undefined): void {
    claims = claims.filter((claim) => claim.player !== player)
    if (player && player === metered) stopMeter()
  },

  /** Silences one owner's players, or all. */
  stop(owner?: string): void {
    silence(claims.filter((claim) => !owner || claim.owner === owner))
  },

  /** Some player of the app sounds, or is about to. Those of the owner `besides` don't count. */
  isSounding: ({ besides = '' } = {}): boolean => claims.some(({ owner }) => owner !== besides),

  /** How far the mouth is open, 0 to 1, or null while nothing speaks. */
  level(now = Date.now()): number | null {
    if (!metered || !heardAt || now - heardAt > SILENT_AFTER_MS) return null
    return Math.min(1, Math.max(0, (raw / peak - 0.12) / 0.7))
  },
}
