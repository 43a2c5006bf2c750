import type { FaceFrame } from './mascotRules'

// How the mascot's mouth follows the loudness of what it says; wherever it speaks, it does so alike.

/** Time between two readings of the loudness. */
export const MOUTH_READ_MS = 45

export const MOUTH_FRAMES = ['talk_closed', 'talk_half', 'talk_open'] as const satisfies FaceFrame[]
export type MouthFrame = (typeof MOUTH_FRAMES)[number]

/** The mouth opens quickly and closes slowly, as one does. Both from 0 to 1. */
export const followVoice = (open: number, loudness: number) => open + (loudness - open) * (loudness > open ? 0.7 : 0.35)

export function mouthFrame(open: number): MouthFrame {
  if (open < 0.18) return 'talk_closed'
  return open < 0.5 ? 'talk_half' : 'talk_open'
}
