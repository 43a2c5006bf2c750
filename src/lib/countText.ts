import { numberOf } from './shape'

const WAN = 10_000

/** A count in little room: 9999 stays, 12345 gives "1.2万". What is no number counts as 0. */
export function countText(value: unknown): string {
  const count = numberOf(value) ?? 0
  return count < WAN ? String(count) : `${Math.round(count / (WAN / 10)) / 10}万`
}
