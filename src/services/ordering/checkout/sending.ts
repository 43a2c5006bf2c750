import { LOST_AFTER_MS } from '@/api/cart'
import type { OrderRecord } from '@/api/orders'
import { errorText } from '@/lib/errorText'
import { yuanOfCents } from '@/lib/money'
import { pause, within } from '@/lib/pause'
import { type Errand, tell } from './effects'
import { isTransient, type NewPrice, newPriceIn } from './failures'
import { holdsDishesOf } from './landing'
import { BASKET_CHANGED, NO_ANSWER } from './lines'
import { payloadHash } from './payload'
import type { PendingOrderRecord } from './pendingOrders'
import { answerRefusal, refusalIn } from './refusal'

// Getting a noted order to the server: under its one key, however often it has to be sent.

const RESENDS = 2
const RESEND_AFTER_MS = 3000

/** The order, or why there is none. Of an "unknown" one nobody knows whether it arrived. */
export type Sent = OrderRecord | 'refused' | 'unknown'

/** Rejects when the order was refused. */
async function send({ effects, ownerToken }: Errand, { key, payload }: PendingOrderRecord): Promise<Sent> {
  const sent = within(LOST_AFTER_MS, effects.createOrder({ ...payload, idempotencyKey: key, token: ownerToken }))
  effects.records.sending(key, sent)
  try {
    const order = await sent
    // An answer without an order says as little as none.
    return order.id ? order : 'unknown'
  } catch (error) {
    if (newPriceIn(error) || !isTransient(error)) throw error
    return 'unknown'
  }
}

/** After a lost reply: the same order again, unless the basket has changed meanwhile. */
async function sendAgain(errand: Errand, record: PendingOrderRecord): Promise<Sent> {
  const { effects, owner, here } = errand
  await effects.records.doubt(owner, record.key)
  if (!holdsDishesOf(effects.cart.lines(), record)) {
    tell(errand, BASKET_CHANGED)
    return 'unknown'
  }
  for (let round = 0; round < RESENDS && here(); round++) {
    await pause(RESEND_AFTER_MS)
    if (!here()) break
    const sent = await send(errand, record).catch((): Sent => 'unknown')
    if (sent !== 'unknown') return sent
  }
  tell(errand, NO_ANSWER)
  return 'unknown'
}

async function sendUntilAnswered(errand: Errand, record: PendingOrderRecord): Promise<Sent> {
  const sent = await send(errand, record)
  return sent === 'unknown' ? sendAgain(errand, record) : sent
}

async function agreesTo({ effects }: Errand, { cents, reason }: NewPrice): Promise<boolean> {
  effects.reloadOpening()
  const why = reason && `（${reason}）`
  const pressed = await effects.ask({
    title: '金额有变化',
    message: `应付变成 ¥${yuanOfCents(cents)}${why}，确认下单吗？`,
    buttons: [{ text: '先不下', style: 'cancel' }, { text: '确认' }],
  })
  return pressed === 1
}

async function sendAtNewPrice(errand: Errand, record: PendingOrderRecord, price: NewPrice): Promise<Sent> {
  const { effects, owner, here } = errand
  if (!here() || !(await agreesTo(errand, price)) || !here()) {
    // The server refused the order for its price, so it was never made.
    await effects.records.clear(owner, record.key)
    return 'refused'
  }
  const payload = { ...record.payload, expectedTotalCents: price.cents }
  const now = Date.now()
  const repriced = { ...record, payload, payloadHash: payloadHash(payload), ts: now, at: now }
  // If this write fails, the phone still has the older record with the same key.
  await effects.records.write(owner, repriced)
  return sendUntilAnswered(errand, repriced)
}

/**
 * Sends an order, and once more when its price has moved and the guest agrees. A failure is told here.
 * `why`: what this phone knows of the reason for another price, or "".
 */
export async function sendOrder(errand: Errand, record: PendingOrderRecord, why: string): Promise<Sent> {
  try {
    return await sendUntilAnswered(errand, record).catch((error) => {
      const price = newPriceIn(error)
      if (!price) throw error
      const reason = [price.reason, why].filter(Boolean).join('；')
      return sendAtNewPrice(errand, record, { ...price, reason })
    })
  } catch (error) {
    const refusal = refusalIn(error)
    if (!refusal) tell(errand, { title: '下单没成', message: errorText(error) })
    else if (errand.here()) void answerRefusal(refusal, errand.effects)
    return 'refused'
  }
}
