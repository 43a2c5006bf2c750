import { fieldsOf, listOf, numberOf } from '@/lib/shape'
import { cardText } from './cardText'
import type { ActionCta } from './cta'

/** What a card in the common frame says. */
export interface Summary {
  /** One short glyph. */
  icon: string
  eyebrow?: string
  title: string
  note?: string
  /** Entries with `label` and `value`, and perhaps `max` and `lines`; taken as they come. */
  rows?: unknown
  intent?: ActionCta | null
  requiresConfirmation?: boolean
  tone?: 'plain' | 'warm' | 'green'
}

const MOST_ROWS = 6

function countOr(value: unknown, otherwise: number): number {
  const count = Math.floor(numberOf(value) ?? 0)
  return count > 0 ? count : otherwise
}

/** The first rows that have something to say. */
export const shownRows = (rows: unknown) =>
  listOf(rows)
    .map((row, key) => {
      const { label, value, max, lines } = fieldsOf(row)
      return { key, label: cardText(label, 30), value: cardText(value, countOr(max, 180)), lines: countOr(lines, 2) }
    })
    .filter(({ value }) => value)
    .slice(0, MOST_ROWS)
