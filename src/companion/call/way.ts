import type { ActionEnvelope } from '@/api/companion'
import type { Chat } from '@/companion/turn/chat/chat'
import type { VoiceRoom } from '@/native/voiceRoom'

// A call goes one of two ways: through the real-time room, or as a loop of recordings and replies.
// Each way is made for one call and never starts again once it was stopped.

export interface Surroundings {
  chat: Pick<
    Chat,
    'state' | 'messages' | 'captions' | 'interrupt' | 'speak' | 'onCards' | 'sendRecording' | 'navigateToTarget'
  >
  room: VoiceRoom
  /** Whether the chat has anything to draw for these actions. */
  hasCards(actions: ActionEnvelope[]): boolean
}

/** What the call's controls need, from the room and from the loop alike. */
export interface Way {
  /** The mute button was pressed; the call's flag is already the new one. */
  followMute(): void
  /** The user takes the word while the companion speaks. */
  bargeIn(): void
  /** Takes effect at once, at whatever step. Resolves when all is closed; never rejects. */
  stop(): Promise<void>
}
