import type { MascotState } from '@/companion/mascot/mascotRules'
import type { BodyCardEnvelope } from '../bodyCards'
import type { OpenBody } from '../bodyState'
import type { BodyPending, BodyRoute } from '../rules/routeBody'

export interface BodyAnswer {
  line: string
  /** The answer that the coach now expects; the caller hands it back with the next utterance. */
  pending: BodyPending | null
  mood: Extract<MascotState, 'happy' | 'talking' | 'listening' | 'shy' | 'thinking'>
  cards: BodyCardEnvelope[]
  /** With "order_offer": the order to send if the user agrees. */
  rest?: string
}

/** One utterance, as a command sees it. */
export interface Said {
  text: string
  body: OpenBody
  danger: string | null
  now: number
}

/** A command may leave out fields of its answer. Then nothing is pending, the mood is happy, and there are no cards. */
export type Command<Kind extends BodyRoute['kind']> = (
  said: Said,
  route: Extract<BodyRoute, { kind: Kind }>,
) => Promise<Reply> | Reply

export type Reply = Partial<BodyAnswer> & { line: string }

export const refuse = (line: string): Reply => ({ line, mood: 'shy' })

export const ask = (line: string, pending: BodyPending): Reply => ({ line, pending, mood: 'listening' })
