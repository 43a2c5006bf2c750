import { type CartLine, fetchCart, pushCartQty } from '@/api/cart'
import { getClientId, getToken } from '@/api/server'
import { type Fields, fieldsOf, isFields, numberOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { cart } from '@/services/ordering/cart'

// The phone refused a change of the basket that the server has made already. This puts the server's
// cart back, reads it to be sure, and says what the server holds when that did not work.

/** Tells whether the basket is still the one from which some work began. */
export interface CartVersions {
  /** Call this after the screen itself has replaced the basket. */
  bump(): number
  /** Gives a token for work that begins now; `shouldApply` tells whether it is still valid. */
  issue(): number
  shouldApply(token: number): boolean
}

/** The user's own change of the basket counts as a `bump`, and so does a change of its owner. */
export function createCartVersions(): CartVersions {
  const watch = () => stillSame(cart.touchedAt, getToken, getClientId)
  let version = 1
  let untouched = watch()
  const bump = () => {
    untouched = watch()
    return ++version
  }
  const issue = () => (untouched() ? version : bump())
  return { bump, issue, shouldApply: (token) => token === issue() }
}

interface CartReadback {
  /** The server's cart is the same as the basket. */
  ok: boolean
  /** The server's lines as last read; null when reading them failed. */
  lines: Fields[] | null
  line: string
  /** Given up, because the basket changed meanwhile. */
  stale?: true
}

const ABANDONED: CartReadback = { ok: false, lines: null, line: '', stale: true }
const CORRECTION_PASSES = 2

type Lines = readonly (CartLine | Fields)[]

const qtyOf = ({ qty, quantity }: Fields) => {
  const given = qty ?? quantity
  return given === undefined || given === null ? 1 : (numberOf(given) ?? 0)
}

function totalsOf(lines: Lines): Map<string, number> {
  const totals = new Map<string, number>()
  for (const line of lines.map(fieldsOf)) {
    const id = textOf(line.id)
    if (id) totals.set(id, (totals.get(id) ?? 0) + qtyOf(line))
  }
  return totals
}

/** The quantities to set so that the server's cart equals the basket; none when it already does. */
function corrections(basket: Lines, server: Lines): [id: string, qty: number][] {
  const wanted = totalsOf(basket)
  const held = totalsOf(server)
  return [...new Set([...wanted.keys(), ...held.keys()])]
    .filter((id) => wanted.get(id) !== held.get(id))
    .map((id) => [id, wanted.get(id) ?? 0])
}

export const describeLines = (lines: Lines): string =>
  lines
    .map(fieldsOf)
    .map((line) => `${textOf(line.name) || textOf(line.title) || textOf(line.id)}×${qtyOf(line) || 1}`)
    .join('、') || '空的'

async function readServerCart(): Promise<Fields[] | null> {
  const reply: unknown = await fetchCart().catch(() => null)
  const { lines, items, cart: inner } = fieldsOf(reply)
  return [reply, lines, items, inner].find(Array.isArray)?.filter(isFields) ?? null
}

/** Corrects the server's cart and reads it again. A push may fail: only the read tells. */
async function correct(basket: Lines, server: Lines, fresh: () => boolean): Promise<Fields[] | null> {
  for (const [id, qty] of corrections(basket, server)) {
    if (!fresh()) return null
    await pushCartQty(id, qty).catch(() => {})
  }
  return readServerCart()
}

/** Never rejects. */
async function restoreServerCart(
  basket: Lines,
  serverLines: Lines,
  { versions, issued }: { versions: CartVersions; issued: number },
): Promise<CartReadback> {
  const fresh = () => versions.shouldApply(issued)
  let lines = await correct(basket, serverLines, fresh)
  for (let pass = 0; pass < CORRECTION_PASSES && lines && corrections(basket, lines).length; pass++) {
    lines = await correct(basket, lines, fresh)
  }
  if (!fresh()) return ABANDONED
  if (!lines)
    return { ok: false, lines, line: '篮子我没能还原，也没读到服务端现在的车；网络好了我再对一遍，先别结算。' }
  if (!corrections(basket, lines).length) return { ok: true, lines, line: '' }
  return { ok: false, lines, line: `篮子我没能还原，服务端现在是：${describeLines(lines)}。要改就直接跟我说。` }
}

/** Makes the server's cart equal to a basket that the user changed during a restore. Never rejects. */
async function reconcileServerCart(versions: CartVersions, confirmed: Lines): Promise<CartReadback> {
  const issued = versions.issue()
  const fresh = () => versions.shouldApply(issued)
  let lines = await readServerCart()
  if (lines && corrections(confirmed, lines).length) lines = await correct(confirmed, lines, fresh)
  if (!fresh()) return ABANDONED
  if (!lines) return { ok: false, lines, line: '没读到服务端现在的车。' }
  const held = describeLines(lines)
  return corrections(confirmed, lines).length
    ? { ok: false, lines, line: `服务端没能按你后来确认的改过来，现在是：${held}。要改就直接跟我说。` }
    : { ok: true, lines, line: `按你后来确认的为准，服务端现在是：${held}。` }
}

const OVERTAKEN_LINE = '篮子刚又改过，之前那次核对作废了，我按现在的篮子再对一遍。'

/**
 * The basket must show what would be ordered. The server's cart may have resisted the correction, or another read may have
 * brought the basket its dishes before that.
 */
function applyReadback({ lines }: CartReadback) {
  if (lines) cart.replace(lines)
}

/** Undoes a refused change on the server. Gives what there is to tell about it; nothing when all is well. */
export async function undoServerChange(versions: CartVersions, serverLines: Lines): Promise<string> {
  const sameOwner = stillSame(getToken, getClientId)
  const restored = await restoreServerCart(cart.getSnapshot().lines, serverLines, {
    versions,
    issued: versions.issue(),
  })
  if (!restored.stale) {
    applyReadback(restored)
    return restored.line
  }
  // Someone else uses the app now: their basket may not be loaded yet, and sending it would empty their cart.
  if (!sameOwner()) return ''
  const reconciled = await reconcileServerCart(versions, cart.getSnapshot().lines)
  applyReadback(reconciled)
  return reconciled.stale ? '' : OVERTAKEN_LINE + reconciled.line
}
