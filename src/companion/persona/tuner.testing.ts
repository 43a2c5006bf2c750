/*
 * Fixtures for tests of the rewriting flow: three looks, server records that match them, and a
 * fake tuner that touches neither network nor look store. Its look lives in a closure, so each
 * fake starts square and shares nothing with the next.
 */
import type { RewriteResult, TuningState } from '@/api/tuning'
import { followCall, giveCallBack, takeCall } from '@/companion/look/callChange'
import { UI } from '@/companion/look/lookRules'
import type { Tuner } from './tuner'

export const SQUARE = UI.defaults()
export const ROUND = UI.normalize({ theme: { talk_shape: 'round' } })
export const DARK = UI.normalize({ theme: { base: 'dark' } })

export const cardAt = (version: number) => ({ payload: { version, label: `v1.${version}` } })

export const recordAt = (version: number, ui?: unknown): TuningState => ({
  v15: true,
  version,
  label: `v1.${version}`,
  ui,
  card: cardAt(version),
})

/** What the server answers when the button became round. */
export const rounded = (other: RewriteResult = {}): RewriteResult => ({
  ok: true,
  reply: '改好了。',
  steps: [{ name: '动手改', ok: true }],
  from_label: 'v1.3',
  to_label: 'v1.4',
  version: 4,
  previous_version: 3,
  ui: ROUND,
  ui_changed: true,
  previous_ui: SQUARE,
  card: cardAt(4),
  ...other,
})

/**
 * A function rather than a ready promise, so that a rejection comes into being only when something
 * calls it.
 */
export const offline = () => Promise.reject(new TypeError('Failed to fetch'))

/** A phone that holds the square look, and a server that answers only what the test gives it. */
export function fakeTuner(given: Partial<Tuner> = {}): Tuner {
  // Typed unknown because storeLook accepts a look of any shape, as the real tuner does.
  let look: unknown = SQUARE
  return {
    identity: 'u:7',
    read: offline,
    rewrite: offline,
    rollBack: offline,
    history: offline,
    storedLook: async () => look,
    // Takes any look, ignores the version and reports success, so adoptLook reads back what it
    // just stored. A test that needs a refusal passes its own storeLook, which wins because
    // `given` is spread last.
    storeLook: async (next) => {
      look = next
      return true
    },
    takeCall,
    giveCallBack,
    followCall,
    ...given,
  }
}
