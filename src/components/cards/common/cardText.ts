import { numberOf, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'

/** A payload's value as one line of at most `max` units. What is neither a text nor a number is empty. */
export const cardText = (value: unknown, max = Number.POSITIVE_INFINITY): string =>
  cutText(textOf(value).replace(/\s+/g, ' ').trim(), max)

/** The first of several fields that says something. */
export const firstText = (values: unknown[], max?: number): string =>
  values.map((value) => cardText(value, max)).find(Boolean) ?? ''

/** "¥12.5"; empty for what is no number. */
export function yuanText(value: unknown): string {
  const yuan = numberOf(value)
  return yuan === null ? '' : `¥${yuan}`
}

/** A table's entry for a word from outside, which may be "constructor". */
export const entryOf = <T>(table: Record<string, T>, word: unknown): T | undefined =>
  typeof word === 'string' && Object.hasOwn(table, word) ? table[word] : undefined
