import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { keyOf, type Who } from './identityKey'

// Once the server has marked a choice of dishes as guarded against a dairy allergy, no later card offers
// dairy either, whether the server remembers or not. Kept in memory only.

export const FIXED = '主人对奶过敏，含奶的（奶茶、驼奶、冰牛乳这些）我不给你推，驼奶羊奶也是奶。'

const DAIRY = /奶|乳|芝士/

const marked = new Set<string>()

export function noteChoices(payload: unknown, identity?: Who): void {
  if (fieldsOf(payload).allergyGuard === 'dairy') marked.add(keyOf(identity))
}

export const dairyKnown = (identity?: Who): boolean => marked.has(keyOf(identity))

export function isDairyItem(item: unknown): boolean {
  const { warning, ingredients } = fieldsOf(item)
  return textOf(warning).includes('奶过敏') || [ingredients].flat().some((one) => DAIRY.test(textOf(one)))
}

/** The dishes of a choice card that may be shown. A card that the server has guarded also sets the mark. */
export function visibleChoices(payload: unknown, identity?: Who): unknown[] {
  noteChoices(payload, identity)
  const items = listOf(fieldsOf(payload).items)
  return dairyKnown(identity) ? items.filter((item) => !isDairyItem(item)) : items
}

/** The line that refuses a tap, as on a card drawn before the allergy was known; null when the tap may go on. */
export const tapBlock = (item: unknown, identity?: Who): string | null =>
  dairyKnown(identity) && isDairyItem(item) ? FIXED : null

/** Forgets one identity's mark; without an argument, all of them. */
export function clearAllergyGuard(identity?: Who): void {
  if (identity === undefined) marked.clear()
  else marked.delete(keyOf(identity))
}
