import type { ActionEnvelope } from '@/api/companion'
import { type ExecReceipt, execPayloadOf, isExecAction } from '@/companion/honesty/receipts'
import { withoutPlaceholders } from '@/companion/language/bodyNumbers/bodyNumbers'

/** The tool whose work a card shows. */
const TOOL_OF_CARD = new Map<unknown, string>([
  ['body.weight', 'log_weight'],
  ['body.meal', 'log_meal'],
  ['body.plan', 'today_plan'],
])

function readable(card: ActionEnvelope): ActionEnvelope {
  const told = JSON.stringify(card)
  const words = withoutPlaceholders(told)
  return words === told ? card : JSON.parse(words)
}

/**
 * The cards of a reply that may be drawn. One that comes with its tool waits for that tool's receipt, like a
 * claim: the server does not know that the phone will refuse a plan in a danger, or fail to store a weight.
 */
export function cardsOf(actions: ActionEnvelope[], receipts: readonly ExecReceipt[] = []): ActionEnvelope[] {
  const undone = new Set<unknown>(actions.filter(isExecAction).map((action) => execPayloadOf(action).tool))
  for (const { tool, ok } of receipts) if (ok) undone.delete(tool)
  const cards = actions.filter((action) => !isExecAction(action) && !undone.has(TOOL_OF_CARD.get(action.type)))
  return cards.map(readable)
}

/** Asks for the consent to share body data. */
export const consentCard = (): ActionEnvelope => ({
  protocol: 'lanhe.actions.v1',
  type: 'body.consent',
  action_id: `body.consent-${Date.now()}`,
  payload: {},
})
