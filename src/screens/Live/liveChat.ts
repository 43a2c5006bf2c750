import { blockSocialUser, getLiveChat, sendLiveChat } from '@/api/community'
import { aiAllowed, subscribeAiConsent } from '@/api/consent'
import { subscribeLiveChat } from '@/api/feeds'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import { attempt } from '@/services/asking'

const PULL_MS = 5000
/** When a message is sent, only this many older ones stay above it. */
const KEPT_AT_SEND = 60

export interface ChatMessage {
  id: string
  name: string
  text: string
  /** "" when the server names nobody. */
  authorId: string
}

function messagesOf(values: unknown[]): ChatMessage[] {
  return values
    .map(fieldsOf)
    .map(({ id, name, text, author_id }) => ({
      id: textOf(id),
      name: textOf(name),
      text: textOf(text),
      authorId: textOf(author_id),
    }))
    .filter(({ id }) => id !== '')
}

export type LiveChat = ReturnType<typeof createLiveChat>

/** One member's view of the chat. Another member gets another, so nothing of the first arrives late. Nothing rejects. */
export function createLiveChat() {
  const messages = createStore<ChatMessage[]>([])
  /** Counts stops and blocks: a read that began before a block would bring the blocked one back. */
  let round = 0

  async function pull() {
    // A read without consent would raise the question for it, every five seconds. Only sending does that.
    if (!aiAllowed()) return
    const same = stillSame(() => round)
    const reply = await getLiveChat().catch(() => null)
    if (!reply || !same()) return
    const next = messagesOf(listOf(reply.msgs))
    // Most reads bring nothing new, and then nothing is drawn.
    if (JSON.stringify(next) !== JSON.stringify(messages.getSnapshot())) messages.set(next)
  }

  return {
    getSnapshot: messages.getSnapshot,
    subscribe: messages.subscribe,

    /** Follows the chat until the returned function is called. */
    start(): () => void {
      const read = () => void pull()
      const timer = setInterval(read, PULL_MS)
      const closeFeed = subscribeLiveChat(read)
      // This is also the first read: the listener hears the present answer at once.
      const stopConsent = subscribeAiConsent(read)
      return () => {
        round++
        clearInterval(timer)
        closeFeed()
        stopConsent()
      }
    },

    send: (text: string) =>
      attempt('没发出去', async () => {
        const [sent] = messagesOf([(await sendLiveChat(text)).msg])
        const held = messages.getSnapshot()
        // The feed may have been faster.
        if (sent && !held.some(({ id }) => id === sent.id)) messages.set([...held.slice(-KEPT_AT_SEND), sent])
      }),

    block: (authorId: string) =>
      attempt('拉黑失败', async () => {
        await blockSocialUser(authorId)
        round++
        messages.update((held) => held.filter((message) => message.authorId !== authorId))
      }),
  }
}
