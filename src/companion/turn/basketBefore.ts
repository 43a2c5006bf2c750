import { getClientId, getToken } from '@/api/server'
import { within } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import { type CartLine, cart } from '@/services/ordering/cart'

// The basket that comes with an answer is the newest, and of that answer's making, only if nothing else was asked
// meanwhile. Else the server's own must be read.

/** The server may still fill the basket for a request that nobody waits for. */
const READ_AGAIN_MS = 20_000

const SEND_WITHIN_MS = 1000

/** The basket as it was when a request was sent. */
export interface BasketBefore {
  lines: CartLine[]
  /** Nothing else was asked meanwhile. */
  alone: boolean
}

/** The requests for which the server may still change the basket, each with the test of whether that is still ours. */
const changing = new Map<BasketBefore, () => boolean>()

function noteBasket(): BasketBefore {
  const others = [...changing].flatMap(([other, isOurs]) => (isOurs() ? other : []))
  for (const other of others) other.alone = false
  const mine = { lines: cart.getSnapshot().lines, alone: others.length === 0 }
  changing.set(mine, stillSame(getToken, getClientId))
  return mine
}

/** The answer has come. */
export const basketKnown = (before: BasketBefore): void => void changing.delete(before)

function readBasket(lost: BasketBefore) {
  void cart.hydrate()
  setTimeout(() => {
    basketKnown(lost)
    void cart.hydrate()
  }, READ_AGAIN_MS)
}

/** Runs a step that asks the server. When its answer is lost or no longer wanted, the basket is read. */
export async function withBasket<Result>(signal: AbortSignal, step: (before: BasketBefore) => Promise<Result>) {
  await within(SEND_WITHIN_MS, cart.sendLost()).catch(() => {})
  const before = noteBasket()
  let answered = false
  try {
    const result = await step(before)
    answered = !signal.aborted
    return result
  } finally {
    if (answered) basketKnown(before)
    else readBasket(before)
  }
}
