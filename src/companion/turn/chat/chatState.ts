import { createStore, type Readable } from '@/lib/store'
import { storage } from '@/platform/storage'
import type { Indicator, InputMode } from '../talkStates'

export interface ChatState {
  inputMode: InputMode
  /** What the companion and the microphone are doing. */
  indicator: Indicator
  /** A turn waits for the server. */
  busy: boolean
  /** The companion does not speak outside a call. */
  silent: boolean
  draft: string
}

export interface ChatStateStore extends Readable<ChatState> {
  change(part: Partial<ChatState>): void
  /** Switches the indicator off if it still shows `what`. In a call, the call decides what it shows next. */
  over(what: Indicator): void
  /** Reads the stored sound switch. Never rejects. */
  restoreSilent(): Promise<void>
  setSilent(silent: boolean): void
}

const SILENT_KEY = 'lanhe_silent'

export function createChatState(): ChatStateStore {
  const store = createStore<ChatState>({ inputMode: 'ptt', indicator: 'off', busy: false, silent: false, draft: '' })
  const change = (part: Partial<ChatState>) => store.update((now) => ({ ...now, ...part }))
  let switched = false

  return {
    getSnapshot: store.getSnapshot,
    subscribe: store.subscribe,
    change,

    over(what) {
      const { inputMode, indicator } = store.getSnapshot()
      if (indicator === what && inputMode !== 'call') change({ indicator: 'off' })
    },

    async restoreSilent() {
      const stored = await storage.get(SILENT_KEY).catch(() => null)
      // If the user tapped the switch while the stored value was being read, the tap counts.
      if (stored === '1' && !switched) change({ silent: true })
    },

    setSilent(silent) {
      switched = true
      change({ silent })
      storage.set(SILENT_KEY, silent ? '1' : '0').catch(() => {})
    },
  }
}
