import { lateCode } from '@/lib/lateCode'
import type { Target } from '../target'
import { watchedPhone } from '../turn.testing'
import * as answering from './answering'
import type { ChatCall } from './call'
import { type Chat, createChat } from './chat'

// The home chat with all its real modules, on a watched phone.

interface Options {
  /** Without this, loading the call's code fails. */
  fetchCall?: (chat: Chat) => Promise<ChatCall>
  /** Fetching the answering half waits for this, and fails with it. */
  onFetch?: () => Promise<void>
}

export async function openChat({ fetchCall = () => Promise.reject(new Error('no call')), onFetch }: Options = {}) {
  const phone = await watchedPhone()
  const opened: Target[] = []
  const chat: Chat = createChat({
    open: (target) => opened.push(target),
    onCards() {},
    lateCall: lateCode(() => fetchCall(chat)),
    fetchAnswering: async () => onFetch?.().then(() => answering) ?? answering,
  })
  const tearDown = chat.start()
  const blur = chat.focus()
  phone.atTheEnd(blur, tearDown)

  return {
    ...phone,
    chat,
    opened,
    blur,
    send: (text: string, voice = false) => phone.through(chat.sendChatText(text, { voice })),
    /** The bubbles; the user's begin with ">". */
    lines: () => chat.messages.getSnapshot().map((one) => (one.from === 'me' ? '>' : '') + one.getSnapshot().text),
    last: () => chat.messages.getSnapshot().at(-1)?.getSnapshot(),
  }
}

export type OpenChat = Awaited<ReturnType<typeof openChat>>
