import type { ActionEnvelope } from '@/api/companion'
import { PAUSE_NOT_STORED } from '@/companion/coach/bodyTools/bodyTools'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import type { CompanionExecPayload, ReceiptBody, RefusalReason } from '@/companion/honesty/receipts'
import { petText } from '@/companion/mascot/activity'
import { fieldsOf, textOf } from '@/lib/shape'
import type { ToolRun, ToolTable } from '../toolRun'

/** All that came of one action. */
export interface ExecOutcome {
  ok: boolean
  receipt: ReceiptBody | null
  lines: string[]
  cards: ActionEnvelope[]
  /** The code of the error that ended the run. */
  code?: string
  replay?: true
  reason?: RefusalReason
}

export const STORE_FAIL_LINES: ReadonlyMap<string, string> = new Map([
  ['pause_coaching', PAUSE_NOT_STORED],
  ['resume_coaching', '陪练没恢复——手机里存不进去，等会儿再跟我说一次。'],
  ['mark_workout_done', '练完这件没记上，手机里存不进去，等会儿再说一次。'],
  ['log_meal', '这顿没记上，手机里存不进去，等会儿再跟我说一次。'],
  ['log_weight', '体重没记上，手机里存不进去，等会儿再说一次。'],
  ['remember_note', '这件事没记上，手机里存不进去，等会儿再说一次。'],
  ['set_goal', '目标没存上，手机里存不进去，等会儿再说一次。'],
])

/** Of the actions that came without an id, only these have a line of their own. */
const WORDED_WITHOUT_ID = ['log_meal', 'log_weight', 'remember_note', 'set_goal']

export const notDone = (line: string): ExecOutcome => ({ ok: false, receipt: null, lines: [petText(line)], cards: [] })

function thrownLine(tools: ToolTable, error: unknown, tool: string, { eid }: ToolRun): string {
  if (!eid && !WORDED_WITHOUT_ID.includes(tool)) return TURN_FAIL_LINE
  return (eid && tools.bodyFailLine(error, tool)) || STORE_FAIL_LINES.get(tool) || TURN_FAIL_LINE
}

/** One run of one tool, with its items folded. Never rejects. */
export async function execPlain(
  tools: ToolTable,
  { tool, args, result }: CompanionExecPayload,
  run: ToolRun,
): Promise<ExecOutcome> {
  try {
    const outcome: ExecOutcome = { ok: true, receipt: null, lines: [], cards: [] }
    for (const item of await tools.execOne(tool, args, result, run)) {
      if ('receipt' in item) outcome.receipt = item.receipt
      else if ('line' in item) {
        outcome.lines.push(item.line)
        if (item.failed) outcome.ok = false
      } else if ('refusal' in item) {
        outcome.ok = false
        outcome.reason = item.refusal
      } else outcome.cards.push(item)
    }
    return outcome
  } catch (error) {
    if (process.env.DOUJUAN_DEBUG) console.warn('[executor]', error)
    return { ...notDone(thrownLine(tools, error, tool, run)), code: textOf(fieldsOf(error).code) }
  }
}
