import type { ActionEnvelope } from '@/api/companion'
import type { MenuItem } from '@/api/menu'
import type { OrderRecord } from '@/api/orders'
import type { FaceLogLine } from '@/companion/mascot/faceLog'
import { createStore, type Readable, type Store } from '@/lib/store'

/** Stands under a reply while the phone still works on what the reply claims. */
export const WORKING_MARK = '（正在办…）'

export interface MessageContent {
  /** May be empty in a bubble that only carries cards. */
  text: string
  menu?: MenuItem[]
  menuRate?: number | null
  order?: OrderRecord | null
  actions?: ActionEnvelope[]
}

/** Each message is a store of its own, so that a streamed word redraws only its bubble and not the list. */
export interface ChatMessage extends Readable<MessageContent> {
  readonly id: string
  readonly ts: number
  readonly from: 'me' | 'ai'
}

/** Oldest first; the list changes only when a message comes or goes. */
export interface Messages extends Readable<readonly ChatMessage[]> {
  /** Gives the new message's id. */
  add(from: ChatMessage['from'], content: MessageContent): string
  /** Does nothing for a message that was deleted. */
  edit(id: string, change: Partial<MessageContent>): void
  remove(id: string): void
  clear(): void
  /** While a reply is still being written, the companion's words wait before they go to the log. */
  holdLog(held: boolean): void
}

let lastId = 0

/** The bubbles of the home chat. Each text is copied to `log` once, when it is final. */
export function createMessages(log: (who: FaceLogLine['who'], text: string) => void): Messages {
  const list = createStore<readonly ChatMessage[]>([])
  const contents = new Map<string, Store<MessageContent>>()
  const unlogged = new Map<string, ChatMessage>()
  let logHeld = false

  function mirror() {
    for (const { id, from, getSnapshot } of unlogged.values()) {
      const { text } = getSnapshot()
      if (!text || (from === 'ai' && (logHeld || text.endsWith(WORKING_MARK)))) continue
      unlogged.delete(id)
      log(from === 'me' ? 'me' : 'dj', text)
    }
  }

  return {
    getSnapshot: list.getSnapshot,
    subscribe: list.subscribe,

    add(from, given) {
      const content = createStore(given)
      const { getSnapshot, subscribe } = content
      const message = { id: `m${++lastId}`, ts: Date.now(), from, getSnapshot, subscribe }
      contents.set(message.id, content)
      unlogged.set(message.id, message)
      list.update((now) => [...now, message])
      mirror()
      return message.id
    },

    edit(id, change) {
      contents.get(id)?.update((now) => ({ ...now, ...change }))
      mirror()
    },

    remove(id) {
      if (!contents.delete(id)) return
      unlogged.delete(id)
      list.update((now) => now.filter((message) => message.id !== id))
    },

    clear() {
      contents.clear()
      unlogged.clear()
      list.set([])
    },

    holdLog(held) {
      logHeld = held
      mirror()
    },
  }
}
