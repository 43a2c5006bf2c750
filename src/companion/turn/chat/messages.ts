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
  /** The text is not final yet. */
  growing?: boolean
  /** 豆卷 says the same aloud. */
  saidAloud?: boolean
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
  readonly turn: number
}

/** Oldest turn first, and in it the oldest message; the list changes only when a message comes or goes. */
export interface Messages extends Readable<readonly ChatMessage[]> {
  /** Messages stand in the order of their turns' numbers; without one, a message comes last. Gives its id. */
  add(from: ChatMessage['from'], content: MessageContent, turn?: number): string
  /** Does nothing for a message that was deleted. */
  edit(id: string, change: Partial<MessageContent>): void
  remove(id: string): void
  clear(): void
}

let lastId = 0

/** The bubbles of the home chat. Each text is copied to `log` once, when it is final. */
export function createMessages(log: (who: FaceLogLine['who'], text: string, saidAloud: boolean) => void): Messages {
  const list = createStore<readonly ChatMessage[]>([])
  const contents = new Map<string, Store<MessageContent>>()
  const unlogged = new Map<string, ChatMessage>()

  function mirror() {
    for (const { id, from, getSnapshot } of unlogged.values()) {
      const { text, growing, saidAloud = false } = getSnapshot()
      if (!text || growing) continue
      unlogged.delete(id)
      log(from === 'me' ? 'me' : 'dj', text, saidAloud)
    }
  }

  return {
    getSnapshot: list.getSnapshot,
    subscribe: list.subscribe,

    add(from, given, turn = list.getSnapshot().at(-1)?.turn ?? 0) {
      const content = createStore(given)
      const { getSnapshot, subscribe } = content
      const message = { id: `m${++lastId}`, ts: Date.now(), from, turn, getSnapshot, subscribe }
      contents.set(message.id, content)
      unlogged.set(message.id, message)
      list.update((now) => [
        ...now.filter((other) => other.turn <= turn),
        message,
        ...now.filter((other) => other.turn > turn),
      ])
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
  }
}
