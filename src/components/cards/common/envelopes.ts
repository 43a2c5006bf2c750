import type { ActionEnvelope } from '@/api/companion'
import { isFields, listOf } from '@/lib/shape'
import { cardText, entryOf } from './cardText'

const PROTOCOL = 'lanhe.actions.v1'

/** Empty for an envelope without an id. */
export const actionIdOf = (action: ActionEnvelope): string => cardText(action.action_id, 120)

/** The envelopes of one message that `table` has a card for, in their order, each action once. */
export function cardsIn(actions: unknown, table: Record<string, unknown>): { key: string; action: ActionEnvelope }[] {
  const cards = new Map<string, ActionEnvelope>()
  for (const [index, action] of listOf(actions).entries()) {
    if (!isFields(action) || action.protocol !== PROTOCOL || !entryOf(table, action.type)) continue
    const id = actionIdOf(action)
    // An id never begins with a blank.
    const key = id || ` ${index}`
    if (!cards.has(key)) cards.set(key, action)
  }
  return [...cards].map(([key, action]) => ({ key, action }))
}
