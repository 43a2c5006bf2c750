import { chatWithLanhe } from '@/api/companion'
import { aiAllowed } from '@/api/consent'
import { ApiError } from '@/api/request'
import { getClientId, getToken } from '@/api/server'
import { ORDERS_DISHES, PLACES_ORDER, placesOrder } from '@/companion/language/placesOrder'
import { withoutCourtesy } from '@/lib/courtesy'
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

/** 两分钟后提醒我关火, 现在几点: the answer holds only for the moment at which this was said. */
const COUNTS_FROM_NOW =
  /^(?=.*(?:[分刻]钟|分[之以]?后|小时|钟头)).*(?:提醒|[叫喊]|闹钟|计时)|几点钟?[了啦]|现在是?几点/s

/** The basket as it was when a request was sent. */
export interface BasketBefore {
  lines: CartLine[]
  /** Nothing else that may have changed it was asked meanwhile. */
  readonly alone: boolean
  /** To be sent with the words: for the same id the server does nothing twice. */
  messageId: string
  /** Every dish that was tapped by now had reached the server first. The basket that comes with the answer holds them. */
  knewTaps(): boolean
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
  /**
   * The answer got lost, or is no longer wanted. overtaken: it got lost, and the same words now ask for another order;
   * this one may still stand.
   */
  became?: 'lost' | 'calledOff' | 'overtaken'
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

const isAsBefore = ({ lines }: Request) => canonItems(lines) === canonItems(cart.getSnapshot().lines)

/** 下单 and 买单 are said of the basket as it is: its dishes are another order's, unless the first is still on its way. */
function asksForAnother(request: Request): boolean {
  const mayCome = mayChangeBasket(request) && request.alone && request.isUntouched()
  const words = withoutCourtesy(request.asked.words).replace(/买单|结账/g, '下单')
  return !mayCome && cart.getSnapshot().lines.length > 0 && placesOrder(words)
}

/** An earlier try of the same words. Whoever got no answer and says them again wants that done, not more of it. */
async function lostTryOf(words: string): Promise<Request | undefined> {
  const isTry = ({ asked, became, sentAt, isOurs }: Request) =>
    became === 'lost' && bare(asked.words) === bare(words) && isOurs() && Date.now() - sentAt < SAID_AGAIN_WITHIN_MS
  const isOfThisMoment = COUNTS_FROM_NOW.test(words) && !ORDERS_DISHES.test(words)
  const before = bare(words) && !isOfThisMoment ? [...open].find(isTry) : undefined
  if (!before) return undefined
  const isRead = !mayChangeBasket(before) && (await within(SEND_WITHIN_MS, cart.hydrate()).catch(() => false))
  // By now the server has done it, or never will. Where the basket tells of nothing, its old answer would be stale.
  if (isRead && isAsBefore(before)) return undefined
  if (!asksForAnother(before)) return before
  before.became = 'overtaken'
  return undefined
}

async function noteRequest(asked: Asked, tapsSent: boolean): Promise<Request> {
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
    // The answer to an earlier try is as old as that.
    others: [...(earlier?.others ?? []), ...meanwhile.map((other) => other.asked)],
    sentAt: Date.now(),
    isRetry: earlier !== undefined,
    isOurs: stillSame(getToken, getClientId),
    isUntouched: stillSame(cart.touchedAt),
    knewTaps: () => tapsSent && request.isUntouched(),
  }
  open.add(request)
  return request
}

const requestOf = (before: BasketBefore) => [...open].find((request) => request === before)

/** The answer has come. What got lost before its words were said is then settled, too. */
export function basketKnown(before: BasketBefore): void {
  const answered = requestOf(before)
  if (!answered) return
  open.delete(answered)
  if (answered.isRetry) return
  for (const request of open) {
    const { asked, became, endedAt = Date.now() } = request
    if (became === 'calledOff' || endedAt > answered.sentAt) continue
    if (became && PLACES_ORDER.test(asked.words)) {
      request.became = 'overtaken'
      void readBasket()
    } else open.delete(request)
  }
}

/**
 * The answer was told, and only its end got lost: the same words are a new wish. Those that have placed an order are not, as
 * long as there is nothing else to order.
 */
export function answerTold(before: BasketBefore): void {
  const told = requestOf(before)
  if (!told || PLACES_ORDER.test(told.asked.words)) return
  open.delete(told)
  void readBasket()
}

/**
 * What the server has done for the words with this id. If they are still on their way, they will count as `instead`. Only
 * for `aiAllowed`: anybody else would be asked for the consent, out of the blue.
 */
const whatCameOf = ({ messageId }: Request, instead: string) => chatWithLanhe(getClientId(), instead, messageId)

async function undo(request: Request) {
  const { lines, isOurs, isUntouched } = request
  const { cart: held, order } = isOurs() ? await whatCameOf(request, '算了') : {}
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

/** An order whose answer got lost may stand, and nobody knows of it yet. False when the server can't be asked. */
async function findOrders(): Promise<boolean> {
  let isKnown = true
  for (const request of aiAllowed() ? [...open] : []) {
    const { asked, became, isOurs, isUntouched } = request
    if (!became || became === 'calledOff' || !PLACES_ORDER.test(asked.words) || !isOurs()) continue
    // With dishes in the basket it may still be on its way, and to ask would call it off; or it never came.
    const isOpen = mayChangeBasket(request) || (isUntouched() && isAsBefore(request))
    if (isOpen && cart.getSnapshot().lines.length) continue
    // Said again meanwhile, the words must not get the answer to 你好.
    open.delete(request)
    // 算了 might be heard of those dishes.
    const answer = await whatCameOf(request, '你好').catch(() => null)
    isKnown &&= answer !== null
    if (!isOurs()) continue
    if (!answer || (answer.order && became === 'lost')) open.add(request)
    if (answer?.order) orderWatch.offer(answer.order)
  }
  return isKnown
}

/** Reads the basket, without what was called off. Where there is no network it tries again, but not for ever. */
export async function readBasket(triesLeft = 100): Promise<void> {
  const isUndone = await undoCalledOff()
  const isRead = await cart.hydrate()
  const isKnown = isRead && (await findOrders())
  clearTimeout(readAgain)
  if (!(isKnown && isUndone) && triesLeft > 0)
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
  const tapsSent = await within(SEND_WITHIN_MS, cart.sendTaps()).then(
    () => true,
    () => false,
  )
  const request = await noteRequest(asked, tapsSent)
  let isRefused = false
  try {
    return await step(request)
  } catch (error) {
    // Behind a gateway's 502 the work may be done.
    isRefused = error instanceof ApiError && error.status !== undefined && error.status < 500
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
