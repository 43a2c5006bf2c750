import { createCall } from '@/companion/call/call'
import type { Chat } from '@/companion/turn/chat/chat'
import { hasCards } from '@/components/cards/ActionCards'
import { createVoiceRoom } from '@/native/voiceRoom'
import { voiceRoomBridge } from '@/native/voiceRoomBridge'
import { CallScreen } from './CallScreen'

/** The chat's call with its screen. `home.ts` fetches this file when someone first asks for a call. */
export function joinCall(chat: Chat) {
  const call = createCall({ chat, room: createVoiceRoom(voiceRoomBridge), hasCards })
  return { ...call, screen: <CallScreen chat={chat} call={call} /> }
}
