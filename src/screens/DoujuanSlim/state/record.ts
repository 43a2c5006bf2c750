import { type BodyState, type OpenBody, openBody } from '@/companion/coach/bodyState'
import { wasUnreadable } from '@/companion/coach/slimStore/slimStore'
import { createChain } from '@/lib/chain'
import { createStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import type { Someone } from '@/services/account/identity'

const UNREADABLE = '手机里原来的记录这会儿没读出来，这次一笔没动，原来的都还在；等会儿再试一次。'
const NOT_STORED = '手机里存不进去，等会儿再试一次。'

export type ShownRecord = ReturnType<typeof createRecord>

/** The body record as it was last loaded or saved; null until the first load ends. */
export function createRecord(user: Someone) {
  const shown = createStore<BodyState | null>(null)
  // Each step starts from what the one before it stored: of two quick taps, the second counts and sees the first.
  const inTurn = createChain()
  let body: OpenBody | null = null

  return {
    getSnapshot: shown.getSnapshot,
    subscribe: shown.subscribe,

    load: (): Promise<BodyState> =>
      inTurn(async () => {
        body = await openBody(user)
        shown.set(body.state)
        return body.state
      }),

    /** Runs a step that saves. A failed save ends it, and the alert is its only answer. */
    change: (step: (body: OpenBody) => Promise<void>): Promise<void> =>
      inTurn(async () => {
        body ??= await openBody(user)
        try {
          await step(body)
        } catch (error) {
          void dialogs.show({ title: '没存上', message: wasUnreadable(error) ? UNREADABLE : NOT_STORED })
          // The alert asks for another try. An unreadable record is open as an empty one, which can never be saved.
          if (body.state.data.readFailed) body = await openBody(user)
        }
        shown.set(body.state)
      }),
  }
}
