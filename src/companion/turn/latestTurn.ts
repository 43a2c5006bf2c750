import { getToken } from '@/api/server'
import { stillSame } from '@/lib/stillSame'
import { auth, identityNow } from '@/services/account/auth'
import type { Speaker } from './bodyProfile'

// On every screen that holds a conversation only the latest turn counts.

/** One thing that the user said, until it is answered. */
export interface Turn extends Speaker {
  /** Aborted by a newer turn, and when the screen is left. A touch ends only the speech. */
  signal: AbortSignal
  /** Aborted, or the sign-in has changed: nothing more is sent, shown or said for it. */
  stale(): boolean
}

export function createTurns() {
  let latest: AbortController | null = null
  const abort = () => latest?.abort()

  function begin(): Turn {
    abort()
    latest = new AbortController()
    const { signal } = latest
    const sameSignIn = stillSame(getToken, identityNow)
    return {
      user: auth.getSnapshot().user,
      identity: identityNow(),
      signal,
      stale: () => signal.aborted || !sameSignIn(),
    }
  }

  return { begin, abort }
}
