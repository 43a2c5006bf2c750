import type { CompanionExecPayload, RefusalReason } from '@/companion/honesty/receipts'
import type { ToolTable, TurnFacts } from '../toolRun'
import { claimInflight, type ExecLedgerEntry, execHash, type FirstRun, putLedger, readLedger } from './ledger'
import { type ExecOutcome, execPlain, notDone, STORE_FAIL_LINES } from './outcome'

// One action through the ledger: claim it, look it up, mark it prepared, run it, mark how it ended.
// Whenever the phone can't tell whether an action ran before, it rather does not run it.

const CONFLICT_LINE = '这张单子和刚才同一编号的那张内容对不上，我没照办；要改的话你再跟我说一次。'
const LEDGER_UNREAD_LINE = '手机里的办事记录这会儿没读出来，这件我先没办，免得办重了；等会儿再跟我说一次。'
const LEDGER_WRITE_LINE = '这件事没办成，手机里存不进去，等会儿再跟我说一次。'

/** The body record's failures leave an action open for another attempt. Every other end is final. */
const OPEN_STATES = new Map<string | undefined, ExecLedgerEntry['st']>([
  ['commit_unknown', 'unknown'],
  ['not_written', 'failed'],
  ['unknown_base', 'failed'],
  ['unknown_disk', 'failed'],
])

const refused = (reason: RefusalReason, line: string): ExecOutcome => ({ ...notDone(line), reason })

/** The outcome of a repeated action. It has no lines, since they were said the first time. */
const replayed = ({ ok = false, receipt = null }: Partial<FirstRun>): ExecOutcome => ({
  ok,
  receipt,
  lines: [],
  cards: [],
  replay: true,
})

interface LedgeredAction extends CompanionExecPayload {
  id: string
}

async function runClaimed(tools: ToolTable, action: LedgeredAction, h: string, turn: TurnFacts) {
  const { id, tool } = action
  const { entries } = await readLedger(turn.identity)
  if (!entries) return refused('ledger_unknown', LEDGER_UNREAD_LINE)
  const before = entries.get(id)
  if (before && before.h !== h) return refused('conflict', CONFLICT_LINE)
  if (before?.st === 'done') return replayed(before)

  const retry = before?.st === 'prepared' || before?.st === 'unknown'
  const seq = before?.seq ?? tools.nextSeq()
  try {
    await putLedger(turn.identity, id, { h, st: 'prepared', seq, tool })
  } catch {
    return refused('ledger_write', STORE_FAIL_LINES.get(tool) ?? LEDGER_WRITE_LINE)
  }

  const outcome = await execPlain(tools, action, { ...turn, eid: id, seq, retry })
  const st = OPEN_STATES.get(outcome.code) ?? 'done'
  // If this write fails, the entry stays "prepared", and a repeat runs as a retry. This outcome counts all the same.
  await putLedger(turn.identity, id, { h, st, seq, tool, ok: outcome.ok, receipt: outcome.receipt }).catch(() => {})
  return outcome
}

export async function runLedgered(tools: ToolTable, action: LedgeredAction, turn: TurnFacts): Promise<ExecOutcome> {
  const hash = execHash(action.tool, action.args, action.result)
  const claim = claimInflight(turn.identity, action.id, hash)
  if (claim.state === 'conflict') return refused('conflict', CONFLICT_LINE)
  if (claim.state === 'dup') return replayed(await claim.completion)

  let outcome: ExecOutcome | undefined
  try {
    outcome = await runClaimed(tools, action, hash, turn)
    return outcome
  } finally {
    claim.done(outcome ?? { ok: false, receipt: null })
  }
}
