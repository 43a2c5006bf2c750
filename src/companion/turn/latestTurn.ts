import { getToken } from '@/api/server'
import { within } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import { auth, identityNow } from '@/services/account/auth'
import { cart } from '@/services/ordering/cart'
import type { Speaker } from './bodyProfile'

// On every screen that holds a conversation, what was asked first is done first, also when it was asked on another
// screen. The server is asked one thing at a time: 谢谢 must not cost the wake call before it, and 算了，不用叫了 must
// find that call set.

/** So long a message waits for the answer to the one before it, which is then given up. */
const PATIENCE_MS = 10_000
/** The server may still fill the basket for a request that nobody waits for. */
const READ_BASKET_AGAIN_MS = 20_000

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
  /** Runs a step that asks the server, or does what an earlier answer could undo, once every turn before is over. */
  inOrder<Result>(step: () => Promise<Result>): Promise<Result>
  /** Something that it does on the phone while the screen goes on: it is not over before that is done. */
  alsoDoes(deed: Promise<unknown>): void
  /** It is answered. */
  end(): void
}

/** Turns stand in the order in which they were begun, whatever each still has to read before it can ask. */
interface Place {
  /** Resolves once every turn before is over. */
  free(): Promise<void>
  over: Promise<void>
  stale(): boolean
  giveUp(): void
}

let lastPlace: Place | null = null

async function waitFor({ free, over, stale, giveUp }: Place) {
  await free()
  if (stale()) giveUp()
  else await within(PATIENCE_MS, over).catch(giveUp)
}

function readBasket() {
  void cart.hydrate()
  setTimeout(() => void cart.hydrate(), READ_BASKET_AGAIN_MS)
}

const newConversation = () => ({ over: false, requests: new Set<AbortController>() })

export function createTurns() {
  let latest: AbortSignal | null = null
  let conversation = newConversation()

  function begin(): Turn {
    const request = new AbortController()
    const { signal } = request
    latest = signal
    const sameSignIn = stillSame(getToken, identityNow)
    const mine = conversation

    const stale = () => signal.aborted || mine.over || !sameSignIn()

    let before = lastPlace
    let waiting: Promise<void> | null = null
    const free = () => {
      waiting ??= before ? waitFor(before) : Promise.resolve()
      before = null
      return waiting
    }
    const deeds: Promise<unknown>[] = []
    let end = () => {}
    const over = new Promise<void>((resolve) => {
      end = () => void Promise.allSettled(deeds).then(() => resolve())
    })
    lastPlace = { free, over, stale, giveUp: () => request.abort() }

    async function inOrder<Result>(step: () => Promise<Result>) {
      mine.requests.add(request)
      let answered = false
      try {
        await free()
        const result = await step()
        answered = !signal.aborted
        return result
      } finally {
        mine.requests.delete(request)
        if (!answered) readBasket()
      }
    }

    return {
      user: auth.getSnapshot().user,
      identity: identityNow(),
      signal,
      stale,
      belongs: stillSame(identityNow, () => conversation),
      isLatest: () => latest === signal,
      inOrder,
      alsoDoes: (deed) => void deeds.push(deed),
      end,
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
