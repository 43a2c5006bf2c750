import { keyOf, type Who } from './identityKey'

// What the gate remembers. It stands apart so that a sign-out can clear it without fetching the gate's rules.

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

/** Forgets one identity; without an argument, all of them. */
export function clearSafetyState(identity?: Who): void {
  if (identity === undefined) states.clear()
  else states.delete(keyOf(identity))
}
