// The guided workout: set by set, with a rest after each.

import type { Move } from '@/companion/coach/rules/plans'

export interface CoachState {
  /** The move, from 0. */
  i: number
  /** The set, from 1. */
  set: number
  /** When the rest began; 0 while none is due. */
  rest: number
}

export const FIRST_SET: CoachState = { i: 0, set: 1, rest: 0 }

const REST_SECONDS = 60

/** Where it goes on once this set is done; null after the last. */
export function afterSet({ i, set }: CoachState, moves: readonly Move[], now: number): CoachState | null {
  if (set < (moves[i]?.sets ?? 0)) return { i, set: set + 1, rest: now }
  return i + 1 < moves.length ? { i: i + 1, set: 1, rest: now } : null
}

/** In whole seconds. By the clock, not by ticks: a locked phone doesn't tick. */
export const restLeft = (rest: number, now: number) =>
  rest ? Math.min(REST_SECONDS, Math.max(0, REST_SECONDS - Math.floor((now - rest) / 1000))) : 0
