import { getToken } from '@/api/server'
import { within } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import { auth, identityNow } from '@/services/account/auth'
import { cart } from '@/services/ordering/cart'
import type { Speaker } from './bodyProfile'

// On every screen that holds a conversation, what was asked first is done first. The server is asked one thing at a
// time: 谢谢 must not cost the wake call before it, and 算了，不用叫了 must find that call set.

/** So long a message waits for the answer to the one before it, which is then given up. */
const PATIENCE_MS = 10_000

/** One thing that the user said, until it is answered. */
export interface Turn extends Speaker {
  /** Aborted when the answer is no longer waited for. A newer turn, or a touch, leaves it alone. */
  signal: AbortSignal
  /** Aborted, or the sign-in has changed: nothing more is sent or done for it. */
  stale(): boolean
  /** The conversation that it began in goes on, so the user is still told what came of it. */
  belongs(): boolean
  /** No newer turn has begun, and the screen was not left. Only the latest turn speaks and opens screens. */
  isLatest(): boolean
  /** Runs `ask`, which asks the server and does what it answers, once that is done for every turn before. */
  inOrder(ask: () => Promise<void>): Promise<void>
}

interface Asked {
  begun: Promise<void>
  over: Promise<void>
  giveUp(): void
}

async function waitFor({ begun, over, giveUp }: Asked) {
  await begun
  await within(PATIENCE_MS, over).catch(giveUp)
}

const newConversation = () => ({ over: false, requests: new Set<AbortController>() })

export function createTurns() {
  let latest: AbortSignal | null = null
  let lastAsked: Asked | null = null
  let conversation = newConversation()

  function begin(): Turn {
    const request = new AbortController()
    const { signal } = request
    latest = signal
    const sameSignIn = stillSame(getToken, identityNow)
    const mine = conversation

    async function inOrder(ask: () => Promise<void>) {
      const begun = lastAsked ? waitFor(lastAsked) : Promise.resolve()
      const asked = begun.then(ask)
      lastAsked = { begun, over: asked.catch(() => {}), giveUp: () => request.abort() }
      mine.requests.add(request)
      let answered = false
      try {
        await asked
        answered = !signal.aborted
      } finally {
        mine.requests.delete(request)
        // The server may have filled the basket all the same.
        if (!answered) void cart.hydrate()
      }
    }

    return {
      user: auth.getSnapshot().user,
      identity: identityNow(),
      signal,
      stale: () => signal.aborted || mine.over || !sameSignIn(),
      belongs: stillSame(identityNow, () => conversation),
      isLatest: () => latest === signal,
      inOrder,
    }
  }

  return {
    begin,

    /** What is under way is still done, but it has lost the screen. */
    leave() {
      latest = null
    },

    /** What is under way is still done, but without another word. */
    silence() {
      conversation = newConversation()
    },

    /** Ends the conversation, and all that is under way with it. */
    abort() {
      conversation.over = true
      for (const request of conversation.requests) request.abort()
      conversation = newConversation()
    },
  }
}
