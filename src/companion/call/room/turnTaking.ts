import type { Indicator } from '@/companion/turn/talkStates'
import { type Fields, numberOf } from '@/lib/shape'

// Whose turn it is in the room, as the indicator shows it.

const USER_HEARD_ABOVE = 12
const AGENT_HEARD_ABOVE = 8

const AGENT_STATES = new Map<unknown, Indicator>([
  ['thinking', 'thinking'],
  ['speaking', 'speaking'],
  ['listening', 'listening'],
  ['interrupted', 'listening'],
  ['finished', 'listening'],
])

/** undefined for a state that does not tell whose turn it is. */
export const indicatorOfAgent = (agentState: unknown): Indicator | undefined => AGENT_STATES.get(agentState)

/** The sound that is measured counts more than the state that the agent reported. */
export function indicatorOfAudio({ localVolume, localVad, remoteVolume }: Fields, agentState: unknown): Indicator {
  const above = (level: unknown, threshold: number) => (numberOf(level) ?? 0) > threshold
  if (above(localVolume, USER_HEARD_ABOVE) || above(localVad, 0)) return 'hearing'
  if (above(remoteVolume, AGENT_HEARD_ABOVE)) return 'speaking'
  return indicatorOfAgent(agentState) ?? 'listening'
}
