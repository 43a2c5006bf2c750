import type { PartySize } from '@/services/ordering/checkout/payload'

// What a link or the companion asks for. Anything else than what can be chosen here counts as nothing.

export function partySizeOf(value: unknown): PartySize | null {
  if (typeof value !== 'number' || !Number.isInteger(value) || value < 1 || value > 20) return null
  return value > 6 ? '7+' : value
}

export const reserveTimeOf = (value: unknown): string =>
  typeof value === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(value) ? value : ''
