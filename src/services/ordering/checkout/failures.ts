import { TooLate } from '@/lib/pause'
import { fieldsOf, numberOf, textOf } from '@/lib/shape'

// What a failed send says about the order.

/** Servers between here and the restaurant answer with codes of their own; only their words tell. */
const SOUNDS_LOST = /timeout|超时|网络|network|fetch|abort|econn|etimedout|socket|50[234]/i

/** Whether the order may have arrived all the same. */
export function isTransient(error: unknown): boolean {
  const { code, status, message } = fieldsOf(error)
  if (error instanceof TooLate || code === 'TIMEOUT' || (numberOf(status) ?? 0) >= 500) return true
  return (!status && code !== 'REQUEST_FAILED') || SOUNDS_LOST.test(textOf(message))
}

export interface NewPrice {
  cents: number
  reason: string
}

/** The price that the server asks for instead, or null. The order was not made then. */
export function newPriceIn(error: unknown): NewPrice | null {
  const { code, data } = fieldsOf(error)
  const { amount_cents, reason } = fieldsOf(data)
  const cents = code === 'PRICE_CHANGED' ? numberOf(amount_cents) : null
  return cents === null ? null : { cents, reason: textOf(reason) }
}
