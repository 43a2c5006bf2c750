import { petText } from '@/companion/mascot/activity'
import type { Fields } from '@/lib/shape'
import type { BodyCardEnvelope } from '../bodyCards'
import type { OpenBody } from '../bodyState'

/** A card to show, a line for the user, or what the phone did. */
export type BodyItem = BodyCardEnvelope | { line: string; failed?: true } | { receipt: { paused: true; remind: 'off' } }

/** One action of the server, as a tool sees it. */
export interface ToolRun {
  /** What the model asked for. */
  args: Fields
  /** What the server made of `args`. Where both have a field, this one counts. */
  result: Fields
  /** The user's words of this turn. */
  text: string
  body: OpenBody
  danger: string | null
  now: number
  /** What every entry written by this action starts from. */
  stamp: { t: number; eid?: string }
}

export const fail = (line: string): BodyItem[] => [{ line: petText(line), failed: true }]
