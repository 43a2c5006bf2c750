import type { ActionEnvelope } from '@/api/companion'
import { errorText } from '@/lib/errorText'
import type { LateCode } from '@/lib/lateCode'
import type { Floor } from '../speechQueue'
import type { Turn as AnyTurn } from '../turns'
import type { ChatCall } from './call'
import type { Captions } from './captions'
import type { MessageContent, Messages } from './messages'

// What the two halves of the home chat know of each other. `chat.ts` is there with the first screen;
// `answering.ts`, with all the rules behind it, comes later.

/** A turn of the chat. */
export interface Turn extends AnyTurn {
  /** The right to speak. Once interrupted, the turn no longer speaks or navigates; it is still shown and done. */
  floor: Floor
  /** Its answers are spoken. */
  aloud: boolean
  /** What it tells now is spoken: nobody has stopped it, typed, or said something newer. */
  speaks(): boolean
  /** Adds a bubble under those of this turn, whatever has been said since. Gives its id. */
  add(from: 'me' | 'ai', content: MessageContent): string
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
  /** The sound is switched off, by the button or in words. */
  isSilent(): boolean
  setSilent(silent: boolean): void
  /** Someone who types keeps the field: no screen and no sheet opens over it. */
  isTyping(): boolean
  navigateToTarget(named: unknown): void
  onCards(cards: ActionEnvelope[]): void
  lateCall: LateCode<ChatCall>
  /** Ends the call, because the user would rather type. */
  switchToTyping(): void
  /** Opens the call's microphone at once. */
  listenAgain(): void
}

export const unreachableLine = (error: unknown) => `联系不上厨房(${errorText(error)})，稍后再试`
