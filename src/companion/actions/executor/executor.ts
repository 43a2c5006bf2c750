import type { ActionEnvelope } from '@/api/companion'
import { nextNumber } from '@/companion/alarms/messageNumbers'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { type ExecReceipt, execPayloadOf, isExecAction } from '@/companion/honesty/receipts'
import { invalidateSummaryCache } from '@/companion/safety/bodyPrivacy'
import { textOf } from '@/lib/shape'
import { GUEST } from '@/services/account/identity'
import type { ToolTable, TurnFacts } from '../toolRun'
import { toolTable } from '../tools/tools'
import { runLedgered } from './exactlyOnce'
import { type ExecOutcome, execPlain, notDone } from './outcome'

export interface CompanionRunResult {
  /** The actions that are the screen's to show, untouched. */
  rest: ActionEnvelope[]
  /** The cards that the tools made. */
  cards: ActionEnvelope[]
  lines: string[]
  /** Exactly one for each "companion.exec" action, in their order, whatever became of it. */
  receipts: ExecReceipt[]
}

function runOne(tools: ToolTable, action: ActionEnvelope, turn: TurnFacts): Promise<ExecOutcome> {
  const payload = execPayloadOf(action)
  const id = textOf(action.action_id)
  return id ? runLedgered(tools, { ...payload, id }, turn) : execPlain(tools, payload, turn)
}

/** The alarms that a receipt reports on. */
function alarmKindsOf({ tool, ok, receipt }: ExecReceipt): string[] {
  if (!ok || !receipt) return []
  if (tool === 'set_alarm') return [receipt.kind === 'bed' ? 'bed' : 'wake']
  if (tool === 'cancel_alarm') return receipt.kind && receipt.kind !== 'all' ? [receipt.kind] : ['wake', 'bed']
  return []
}

/** Of several receipts about one alarm only the last is still true when the turn ends. Changes the list in place. */
function supersedeAlarmReceipts(receipts: ExecReceipt[]): void {
  const settled = new Set<string>()
  for (const receipt of [...receipts].reverse()) {
    const kinds = alarmKindsOf(receipt)
    if (kinds.length && kinds.every((kind) => settled.has(kind))) {
      receipt.ok = false
      receipt.superseded = true
    }
    for (const kind of kinds) settled.add(kind)
  }
}

/**
 * Carries out a reply's "companion.exec" actions one after another, each at most once for its id.
 * Never rejects: every failure becomes a receipt and a line, and stops none of the actions after it.
 */
export async function runCompanionActions(
  actions: readonly ActionEnvelope[],
  {
    number = nextNumber(),
    user = null,
    identity = GUEST,
    text = '',
    inBackground = () => false,
  }: Partial<TurnFacts> = {},
  tools = toolTable,
): Promise<CompanionRunResult> {
  const run: CompanionRunResult = { rest: [], cards: [], lines: [], receipts: [] }
  for (const action of actions) {
    if (!isExecAction(action)) {
      run.rest.push(action)
      continue
    }
    const outcome = await runOne(tools, action, { number, user, identity, text, inBackground }).catch(() =>
      notDone(TURN_FAIL_LINE),
    )
    const { ok, receipt, replay, reason } = outcome
    const { tool } = execPayloadOf(action)
    run.receipts.push({ tool, ok, receipt, ...(replay && { replay }), ...(reason && { reason }) })
    run.lines.push(...outcome.lines)
    run.cards.push(...outcome.cards)
  }
  // The next request must tell the server how the phone stands now.
  if (run.receipts.length) invalidateSummaryCache()
  supersedeAlarmReceipts(run.receipts)
  return run
}
