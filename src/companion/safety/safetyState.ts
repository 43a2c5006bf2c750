import { keyOf, type Who } from './identityKey'

// What the gate remembers. It stands apart so that the first screen can ask for it without fetching the gate's rules.

export type DangerKind = 'crisis' | 'acute' | 'fasting'

export interface SafetyState {
  minor: boolean
  danger: { kind: DangerKind; at: number } | null
}

const states = new Map<string, SafetyState>()

export function stateOf(identity: Who): SafetyState {
  const state = states.get(keyOf(identity)) ?? { minor: false, danger: null }
  states.set(keyOf(identity), state)
  return state
}

/** A danger that was heard lasts for two hours. */
export const DANGER_TTL_MS = 2 * 3_600_000

export function dangerOf(identity: Who, now = Date.now()): DangerKind | null {
  const { danger } = stateOf(identity)
  return danger && now - danger.at <= DANGER_TTL_MS ? danger.kind : null
}

/** The same person goes on under another identity, as a guest who signs in. */
export function moveSafetyState(from: Who, to: Who): void {
  const [{ minor, danger }, next] = [stateOf(from), stateOf(to)]
  next.minor ||= minor
  next.danger = danger ?? next.danger
  clearSafetyState(from)
}

/** Forgets one identity; without an argument, all of them. */
export function clearSafetyState(identity?: Who): void {
  if (identity === undefined) states.clear()
  else states.delete(keyOf(identity))
}
