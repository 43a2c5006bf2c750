import type { ActionEnvelope } from '@/api/companion'
import { errorText } from '@/lib/errorText'
import type { Speaker } from '../bodyProfile'
import type { ChatCall } from './call'
import type { Captions } from './captions'
import type { Messages } from './messages'
import type { Floor } from './speechQueue'

// What the two halves of the home chat know of each other. `chat.ts` is there with the first screen;
// `answering.ts`, with all the rules behind it, comes later.

/** One thing that the user said, until it is answered. */
export interface Turn extends Speaker {
  /** Once that is interrupted, the turn no longer paints, speaks or navigates. Its deeds are still done. */
  floor: Floor
  /** Its answers are spoken. */
  aloud: boolean
  /** Aborted by a newer turn, by a new chat, and when the screen is left. */
  signal: AbortSignal
  /** Aborted, or the sign-in has changed: nothing more is sent, and no reply taken. */
  stale(): boolean
  /** The conversation on the screen is still the one that it began in. */
  belongs(): boolean
  /** No newer turn has begun. */
  isLatest(): boolean
  /** The server is being asked, until `rest`. */
  think(): void
  rest(): void
}

/** What a turn may do to the chat. */
export interface Stage {
  messages: Messages
  caption(change: Partial<Captions>): void
  /** Speaks a line that arrived after its turn. */
  speakLate(line: string): void
  navigateToTarget(named: unknown): void
  onCards(cards: ActionEnvelope[]): void
  call: ChatCall | null
  /** Ends the call, because the user would rather type. */
  switchToTyping(): void
  /** Opens the call's microphone at once. */
  listenAgain(): void
}

export const unreachableLine = (error: unknown) => `联系不上厨房(${errorText(error)})，稍后再试`
