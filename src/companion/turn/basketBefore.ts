import { chatWithLanhe } from '@/api/companion'
import { ApiError } from '@/api/request'
import { getClientId, getToken } from '@/api/server'
import { newClientMsgId } from '@/lib/ids'
import { pollUntil, within } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import { type CartLine, cart } from '@/services/ordering/cart'
import { canonItems, qtyOf } from '@/services/ordering/cartItems'

// The basket that comes with an answer is the newest, and of that answer's making, only if nothing else was asked
// meanwhile. Else the server's own must be read. Words whose answer got lost may have changed it all the same.

/** The server may still change the basket for a request that nobody waits for. */
const MAY_CHANGE_FOR_MS = 20_000

const SEND_WITHIN_MS = 1000
const UNDO_WITHIN_MS = 5000

/** After this time the same words are a new wish. */
const SAID_AGAIN_WITHIN_MS = 10 * 60_000

/** Without a network the basket is asked for again and again, but not for ever. */
const READS = { rounds: 100, pauseMs: 5000 }

/** The basket as it was when a request was sent. */
export interface BasketBefore {
  lines: CartLine[]
  /** Nothing else was asked meanwhile. */
  alone: boolean
  /** To be sent with the words: for the same id the server does nothing twice. */
  messageId: string
}

interface Request {
  /** Without punctuation; empty for a recording. */
  words: string
  signal: AbortSignal
  sentAt: number
  /** The basket is still the same person's. */
  isOurs(): boolean
  /** The lost requests of which nothing is open any more once this one is answered. */
  settles: BasketBefore[]
}

/** The requests for which the server may still change the basket. */
const changing = new Map<BasketBefore, Request>()

/** Those whose answer got lost. */
const lost = new Map<BasketBefore, Request>()

let undoing: Promise<unknown> = Promise.resolve()

/** An earlier try of the same words. Whoever got no answer and says them again wants that done, not more of it. */
async function lostTryOf(words: string): Promise<BasketBefore | undefined> {
  const isTry = ({ words: earlier, sentAt, isOurs }: Request) =>
    earlier === words && isOurs() && Date.now() - sentAt < SAID_AGAIN_WITHIN_MS
  const before = words ? [...lost].filter(([, request]) => isTry(request)).at(-1)?.[0] : undefined
  if (!before || changing.has(before)) return before
  // By now the server has done it, or never will. Where the basket tells of nothing, its old answer would be stale.
  const isRead = await within(SEND_WITHIN_MS, cart.hydrate()).catch(() => false)
  const isAsBefore = isRead && canonItems(before.lines) === canonItems(cart.getSnapshot().lines)
  return isAsBefore ? undefined : before
}

async function noteBasket(words: string, signal: AbortSignal): Promise<BasketBefore> {
  const earlier = await lostTryOf(words)
  const { lines, messageId } = earlier ?? { lines: cart.getSnapshot().lines, messageId: newClientMsgId() }
  const isTryOfThis = (other: BasketBefore) => other.messageId === messageId
  const others = [...changing].flatMap(([other, { isOurs }]) => (isOurs() && !isTryOfThis(other) ? other : []))
  for (const other of others) other.alone = false
  const mine = { lines, messageId, alone: others.length === 0 }
  const settles = [...lost.keys()].filter((other) => !earlier || isTryOfThis(other))
  changing.set(mine, { words, signal, settles, sentAt: Date.now(), isOurs: stillSame(getToken, getClientId) })
  return mine
}

/** The answer has come. */
export function basketKnown(before: BasketBefore): void {
  for (const one of [before, ...(changing.get(before)?.settles ?? [])]) {
    changing.delete(one)
    lost.delete(one)
  }
}

function readBasket(before: BasketBefore, { isOurs }: Request) {
  const read = () => undoing.then(() => pollUntil(cart.hydrate, (isRead) => isRead || !isOurs(), READS))
  void read()
  setTimeout(() => {
    changing.delete(before)
    void read()
  }, MAY_CHANGE_FOR_MS)
}

async function undo(before: BasketBefore, { isOurs }: Request) {
  const { lines, alone, messageId } = before
  const isUntouched = stillSame(cart.touchedAt)
  // The server tells what came of the words with this id. If they are still on their way, they will count as 算了.
  const { cart: held } = await chatWithLanhe(getClientId(), '算了', messageId)
  changing.delete(before)
  if (!held || !alone || !isOurs() || !isUntouched()) return
  const ids = new Set([...lines, ...held].map(({ id }) => id))
  for (const id of ids) if (qtyOf(held, id) !== qtyOf(lines, id)) cart.setQty(id, qtyOf(lines, id))
}

/** The user has taken back what was asked with this signal. The basket becomes what it was before. */
export function callOff(signal: AbortSignal): void {
  const called = [...changing].find(([, request]) => request.signal === signal)
  if (called) undoing = undo(...called).catch(() => {})
}

interface Asked {
  words: string
  signal: AbortSignal
  /** The words call off those before them. */
  callsOff: boolean
}

/** Runs a step that asks the server. When its answer is lost or no longer wanted, the basket is read. */
export async function withBasket<Result>(
  { words, signal, callsOff }: Asked,
  step: (before: BasketBefore) => Promise<Result>,
) {
  if (!callsOff) await within(UNDO_WITHIN_MS, undoing).catch(() => {})
  await within(SEND_WITHIN_MS, cart.sendLost()).catch(() => {})
  const before = await noteBasket(words.replace(/[\s，。！？!?,.、~～…]/g, ''), signal)
  let isRefused = false
  try {
    return await step(before)
  } catch (error) {
    isRefused = error instanceof ApiError && error.status !== undefined
    throw error
  } finally {
    const request = changing.get(before)
    if (request) {
      if (!isRefused && !signal.aborted) lost.set(before, request)
      readBasket(before, request)
    }
  }
}
