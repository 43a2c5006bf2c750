import type { CartLine } from '@/api/cart'
import { digitsOf } from '@/lib/mobileNumber'
import { type Fields, fieldsOf, isFields, listOf, numberOf, reshaped, textOf } from '@/lib/shape'

// The plain rules of the basket.

export type { CartLine }

export interface DeliveryInfo {
  contact: string
  /** Digits only, at most 11. */
  phone: string
  address: string
  /** The same address, under the name that older records use. */
  addr: string
}

export const MOST_OF_A_DISH = 99

/** Lines as the server or the companion sends them; further fields stay on them. */
export const cartLinesOf = (items: unknown): CartLine[] =>
  listOf(items)
    .filter(isFields)
    .filter((item) => textOf(item.id))
    .map((item) => ({
      ...reshaped(item, { price: numberOf }),
      id: textOf(item.id),
      name: textOf(item.name),
      emoji: textOf(item.emoji),
      qty: numberOf(item.qty) ?? 0,
    }))

export const qtyOf = (lines: readonly CartLine[], id: string): number => lines.find((line) => line.id === id)?.qty ?? 0

/** The list with a line's quantity set; 0 or less takes the line out. A dish without a line gets none. */
export const withQty = (lines: CartLine[], id: string, qty: number): CartLine[] =>
  qty > 0 ? lines.map((line) => (line.id === id ? { ...line, qty } : line)) : lines.filter((line) => line.id !== id)

function totals(items: unknown): [id: string, qty: number][] {
  const sums = new Map<string, number>()
  for (const item of listOf(items)) {
    const { id, qty } = fieldsOf(item)
    const count = numberOf(qty) ?? 0
    if (id === null || id === undefined || count <= 0) continue
    sums.set(String(id), (sums.get(String(id)) ?? 0) + count)
  }
  // By code unit, not by locale: every phone must arrive at the same text.
  return [...sums].sort(([a], [b]) => (a < b ? -1 : 1))
}

/** The same text for the same dishes and quantities, in whatever order they stand. */
export const canonItems = (items: unknown): string => JSON.stringify(totals(items))

/** An order's payload with its items in that form. The order of its fields stays: its JSON text is hashed. */
export const canonPayload = (payload: unknown): unknown =>
  isFields(payload) ? { ...payload, items: totals(payload.items).map(([id, qty]) => ({ id, qty })) } : payload

/** The details on the companion's delivery card. */
export const deliveryIn = (payload: Fields): Fields => [payload.prefill, payload.delivery].find(isFields) ?? payload

/** null for anything without an address. */
export function deliveryInfoOf(value: unknown): DeliveryInfo | null {
  const given: Fields = fieldsOf(value)
  const address = textOf(given.address || given.addr).trim()
  if (!address) return null
  return {
    contact: textOf(given.contact || given.name).trim(),
    phone: digitsOf(textOf(given.phone)).slice(0, 11),
    address,
    addr: address,
  }
}

export interface QtyChange {
  id: string
  qty: number
  /** What the line goes back to when the server refuses the dish. */
  back: number
}

/**
 * A guest's basket joins the member's. Of a dish's quantities on the server, in the guest's basket and on the phone,
 * the largest counts. A dish that is on the phone already may have a smaller one under way, so it is sent again.
 */
export function mergeCarts(
  server: readonly CartLine[],
  guest: readonly CartLine[],
  local: readonly CartLine[],
): { lines: CartLine[]; changes: QtyChange[] } {
  const lines = new Map(server.map((line) => [line.id, line]))
  const changed = new Set(local.map((line) => line.id))
  for (const line of [...guest, ...local]) {
    const known = lines.get(line.id)
    if (known && known.qty >= line.qty) continue
    lines.set(line.id, { ...(known ?? line), qty: line.qty })
    changed.add(line.id)
  }
  return {
    lines: [...lines.values()],
    changes: [...changed].map((id) => ({ id, qty: lines.get(id)?.qty ?? 0, back: qtyOf(server, id) })),
  }
}
