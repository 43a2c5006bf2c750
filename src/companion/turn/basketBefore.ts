import { chatWithLanhe } from '@/api/companion'
import { aiAllowed } from '@/api/consent'
import { ApiError } from '@/api/request'
import { getClientId, getToken } from '@/api/server'
import { PLACES_ORDER } from '@/companion/language/placesOrder'
import { newClientMsgId } from '@/lib/ids'
import { within } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import { type CartLine, cart } from '@/services/ordering/cart'
import { canonItems, qtyOf } from '@/services/ordering/cartItems'
import { orderWatch } from '@/services/ordering/orderWatch'

// The basket that comes with an answer is the newest, and of that answer's making, only if nothing else was asked
// meanwhile. Else the server's own must be read. Words whose answer got lost may have changed it all the same.

/** The server may still change the basket for a request that nobody waits for. */
const MAY_CHANGE_FOR_MS = 20_000

const SEND_WITHIN_MS = 1000
const UNDO_WITHIN_MS = 5000

/** After this time the same words are a new wish. */
const SAID_AGAIN_WITHIN_MS = 10 * 60_000

const READ_AGAIN_AFTER_MS = 5000

/** The basket as it was when a request was sent. */
export interface BasketBefore {
  lines: CartLine[]
  /** Nothing else that may have changed it was asked meanwhile. */
  readonly alone: boolean
  /** To be sent with the words: for the same id the server does nothing twice. */
  messageId: string
}

interface Asked {
  /** Empty for a recording. */
  words: string
  signal: AbortSignal
  /** The words only call off those before them. Of a recording this is known once it was heard. */
  callsOff(): boolean
}

/** A request without an answer. */
interface Request extends BasketBefore {
  asked: Asked
  sentAt: number
  /** The same words were sent before, under the same id. */
  isRetry: boolean
  /** Since then nobody has waited for the answer. */
  endedAt?: number
  /** The answer got lost, or is no longer wanted. */
  became?: 'lost' | 'calledOff'
  undoing?: Promise<void>
  /** What else was asked meanwhile. */
  others: Asked[]
  /** The basket is still the same person's. */
  isOurs(): boolean
  /** Nobody has changed the basket by hand since. */
  isUntouched(): boolean
}

const open = new Set<Request>()
let readAgain: ReturnType<typeof setTimeout> | undefined

const bare = (words: string) => words.replace(/[\s，。！？!?,.、~～…]/g, '')

/** The server may still do what was asked, or the phone undo it. */
const mayChangeBasket = ({ endedAt = Date.now(), became, isOurs }: Request) =>
  isOurs() && (became === 'calledOff' || Date.now() - endedAt < MAY_CHANGE_FOR_MS)

/** An earlier try of the same words. Whoever got no answer and says them again wants that done, not more of it. */
async function lostTryOf(words: string): Promise<Request | undefined> {
  const isTry = ({ asked, became, sentAt, isOurs }: Request) =>
    became === 'lost' && bare(asked.words) === bare(words) && isOurs() && Date.now() - sentAt < SAID_AGAIN_WITHIN_MS
  const before = bare(words) ? [...open].find(isTry) : undefined
  if (!before || mayChangeBasket(before)) return before
  // By now the server has done it, or never will. Where the basket tells of nothing, its old answer would be stale.
  const isRead = await within(SEND_WITHIN_MS, cart.hydrate()).catch(() => false)
  const isAsBefore = isRead && canonItems(before.lines) === canonItems(cart.getSnapshot().lines)
  return isAsBefore ? undefined : before
}

async function noteRequest(asked: Asked): Promise<Request> {
  const earlier = await lostTryOf(asked.words)
  if (earlier) open.delete(earlier)
  const { lines, messageId } = earlier ?? { lines: cart.getSnapshot().lines, messageId: newClientMsgId() }
  const meanwhile = [...open].filter(mayChangeBasket)
  for (const { others } of meanwhile) others.push(asked)
  const request: Request = {
    lines,
    messageId,
    get alone() {
      return this.others.every(({ callsOff }) => callsOff())
    },
    asked,
    others: meanwhile.map((other) => other.asked),
    sentAt: Date.now(),
    isRetry: earlier !== undefined,
    isOurs: stillSame(getToken, getClientId),
    isUntouched: stillSame(cart.touchedAt),
  }
  open.add(request)
  return request
}

/** The answer has come. What got lost before its words were said is then settled, too. */
export function basketKnown(before: BasketBefore): void {
  const answered = [...open].find((request) => request === before)
  if (!answered) return
  open.delete(answered)
  if (answered.isRetry) return
  for (const request of open) {
    const { became, endedAt = Date.now() } = request
    if (became !== 'calledOff' && endedAt <= answered.sentAt) open.delete(request)
  }
}

/**
 * What the server has done for the words with this id. If they are still on their way, they will count as 算了. Only for
 * `aiAllowed`: anybody else would be asked for the consent, out of the blue.
 */
const whatCameOf = ({ messageId }: Request) => chatWithLanhe(getClientId(), '算了', messageId)

async function undo(request: Request) {
  const { lines, isOurs, isUntouched } = request
  const { cart: held, order } = isOurs() ? await whatCameOf(request) : {}
  open.delete(request)
  if (!isOurs()) return
  // It stands, and took the dishes with it.
  if (order) return orderWatch.offer(order)
  if (!held || !request.alone) return
  // What was chosen by hand meanwhile stays.
  const wanted = isUntouched() ? lines : cart.getSnapshot().lines
  const ids = new Set([...wanted, ...held].map(({ id }) => id))
  for (const id of ids) if (qtyOf(held, id) !== qtyOf(wanted, id)) cart.setQty(id, qtyOf(wanted, id))
}

/** False without a network. The next call then tries again. */
async function undoCalledOff(): Promise<boolean> {
  const calledOff = [...open].filter(({ became }) => became === 'calledOff' && aiAllowed())
  const undone = calledOff.map((request) => {
    request.undoing ??= undo(request).finally(() => {
      request.undoing = undefined
    })
    return request.undoing
  })
  return Promise.all(undone).then(
    () => true,
    () => false,
  )
}

/** With an empty basket, an order whose answer got lost may stand, and nobody knows of it yet. */
async function findOrder() {
  if (!aiAllowed()) return
  for (const request of [...open]) {
    const { asked, became, isOurs } = request
    const isWanted = became === 'lost' && PLACES_ORDER.test(asked.words) && isOurs()
    if (!isWanted || cart.getSnapshot().lines.length) continue
    // Said again meanwhile, the words must not get the answer to 算了.
    open.delete(request)
    const answer = await whatCameOf(request).catch(() => null)
    if (!answer || answer.order) open.add(request)
    if (answer?.order) orderWatch.offer(answer.order)
  }
}

/** Reads the basket, without what was called off. Where there is no network it tries again, but not for ever. */
export async function readBasket(triesLeft = 100): Promise<void> {
  const isUndone = await undoCalledOff()
  const isRead = await cart.hydrate()
  if (isRead) await findOrder()
  clearTimeout(readAgain)
  if (!(isRead && isUndone) && triesLeft > 0)
    readAgain = setTimeout(() => void readBasket(triesLeft - 1), READ_AGAIN_AFTER_MS)
}

/** The user has taken back what was asked with this signal. The basket becomes what it was before. */
export function callOff(signal: AbortSignal): void {
  const request = [...open].find(({ asked }) => asked.signal === signal)
  if (!request) return
  request.became = 'calledOff'
  void readBasket()
}

/** Runs a step that asks the server. When its answer is lost or no longer wanted, the basket is read. */
export async function withBasket<Result>(asked: Asked, step: (before: BasketBefore) => Promise<Result>) {
  if (!asked.callsOff()) await within(UNDO_WITHIN_MS, undoCalledOff()).catch(() => {})
  await within(SEND_WITHIN_MS, cart.sendLost()).catch(() => {})
  const request = await noteRequest(asked)
  let isRefused = false
  try {
    return await step(request)
  } catch (error) {
    isRefused = error instanceof ApiError && error.status !== undefined
    throw error
  } finally {
    if (open.has(request)) {
      request.endedAt = Date.now()
      if (!isRefused && !asked.signal.aborted) request.became ??= 'lost'
      void readBasket()
      setTimeout(() => void readBasket(), MAY_CHANGE_FOR_MS)
    }
  }
}
