const FIRST_EVENT_MS = 20_000
const TURN_MS = 60_000
const TURN_SEARCH_MS = 75_000
const SEARCHES_THE_WEB = /上网查查|上网搜|网上查/

export type DeadlineStage = 'first' | 'turn'

/** The two time limits of a companion turn: until its first event, and until its end. A ping is no event here. */
export function createStreamDeadline(start = Date.now()) {
  let spoke = false
  let turnMs = TURN_MS
  return {
    see(event: { type: string; text?: string; filler?: boolean }): void {
      if (event.type === 'ping') return
      spoke = true
      // Looking something up takes longer, and the user was told so.
      if (event.type === 'say' && (event.filler === true || SEARCHES_THE_WEB.test(event.text ?? ''))) {
        turnMs = TURN_SEARCH_MS
      }
    },
    /** Milliseconds until the next limit. */
    left(now = Date.now()): number {
      const limit = spoke ? turnMs : Math.min(FIRST_EVENT_MS, turnMs)
      return Math.max(0, start + limit - now)
    },
    expired(now = Date.now()): DeadlineStage | null {
      const passed = now - start
      if (!spoke && passed >= FIRST_EVENT_MS) return 'first'
      return passed >= turnMs ? 'turn' : null
    },
  }
}
