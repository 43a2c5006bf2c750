import type { TuningCard } from '@/api/tuning'
import type { CallChange } from '@/companion/look/callChange'
import { type ClientVerifyResult, effectOf, withWaiting } from '@/companion/look/checks'
import type { UndoStatus } from '@/companion/look/cocreate'
import { replayLines, type TerminalLine, terminalScript } from '@/companion/look/terminal'
import { checkParagraph } from '@/companion/persona/paragraph'
import { COMBINED_RULES } from '@/companion/persona/rules/locks'
import type { UndoRecord } from '@/companion/persona/shareCard'
import { type Tuner, takeLostCall } from '@/companion/persona/tuner'
import { createStore, type Readable } from '@/lib/store'
import { type BenchState, createWorkbench } from '../workbench'
import { lockedOutcome, notOnPhone, type Outcome, recoveredOutcome, saveAndVerify, withLookBefore } from './results'
import { undoRewrite } from './undo'

// One paragraph changes habits and look together: checked, sent, stored, read back, and only then replayed.

export interface RewriteEffects {
  tuner(): Tuner
  reduceMotion(): Promise<boolean>
}

interface Run {
  /** Label of the version that this run started from. */
  from: string
  result: Outcome | null
  /** What the phone found when it checked the change; null when the server changed nothing. */
  check: ClientVerifyResult | null
  /** The new form of address and the old one, for the undo. */
  call: CallChange
  lines: TerminalLine[]
  shown: number
  undo: UndoStatus | null
  undone: UndoRecord | null
}

export type RewriteState = BenchState & Run
export type RewriteFlow = ReturnType<typeof createRewriteFlow>

const NO_RUN: Run = {
  from: '',
  result: null,
  check: null,
  call: null,
  lines: [],
  shown: 0,
  undo: null,
  undone: null,
}

const TICK_MS = 100
/** Time to read the last line. */
const LINGER_MS = 700

export const startLabel = (card: TuningCard | null) => card?.payload?.label || 'v1.0'

export const canUndo = ({ phase, undo }: RewriteState) => phase === 'done' && (!undo || undo.state === 'fail')

export function titleOf({ phase, from, result, check, undone }: RewriteState): string {
  if (phase === 'running') return '豆卷在改自己…'
  if (undone) return `已撤回，现在是 ${undone.label}`
  if (phase === 'done') return `${result?.from_label || from} → ${result?.to_label ?? ''} ${effectOf(check)}`
  if (result?.unknown) return '还没确认改没改成'
  return result?.ok ? '手机这边还没核实' : '这次没生效'
}

export function createRewriteFlow(effects: RewriteEffects, card: TuningCard | null = null) {
  const bench = createWorkbench(NO_RUN, card, effects.tuner)
  // The waiting time has a store of its own, so that ten ticks a second redraw two texts and not the screen.
  const waited = createStore(0)

  const tunerNow = (): Tuner => {
    const tuner = effects.tuner()
    return { ...tuner, read: () => bench.read(tuner) }
  }

  const finish = () => {
    const { phase, result, lines, check } = bench.get()
    if (phase !== 'running' || !result) return
    bench.stopTimers()
    bench.change({ shown: lines.length, phase: check?.ok ? 'done' : 'failed' })
  }

  const replay = (count: number) =>
    bench.time(() =>
      replayLines(count, (shown) => {
        bench.change({ shown })
        if (shown === count) bench.after(LINGER_MS, finish)
      }),
    )

  /** Runs to its end also when the screen was left: the look is stored all the same. */
  async function send(tuner: Tuner, text: string, from: string) {
    const start = bench.get().card?.payload?.version
    const [held, still] = await Promise.all([tuner.storedLook(), effects.reduceMotion().catch(() => false)])
    const began = Date.now()
    const elapsed = () => Date.now() - began
    bench.time(() => {
      const ticker = setInterval(() => waited.set(elapsed()), TICK_MS)
      return () => clearInterval(ticker)
    })

    let lostCall: CallChange = null
    const answer = await tuner.rewrite(text, start ?? null).catch(async (error) => {
      const record = await tuner.read().catch(() => null)
      lostCall = await takeLostCall(tuner, { text, start, record })
      return recoveredOutcome({ error, text, from, start, record, ms: elapsed() })
    })
    bench.stopTimers()

    const outcome = withLookBefore(answer, held)
    const saved = await saveAndVerify(tuner, outcome)
    const call = saved?.ok && outcome.diff ? tuner.takeCall(outcome.diff) : lostCall
    const client = saved?.ok ? withWaiting(saved, outcome, call) : saved
    const result = client?.ok === false ? notOnPhone(outcome) : outcome
    const lines = terminalScript(result, { from, waitMs: elapsed(), client })
    bench.takeCard(result.card)
    bench.change({ result, lines, check: client, call })
    if (still || lines.length < 2) finish()
    else replay(lines.length)
  }

  /** Leaves a result that a newer version has replaced meanwhile: its undo would take the newer one back too. */
  async function refresh() {
    const { phase, result, card } = bench.get()
    const known = Math.max(result?.version ?? 0, card?.payload?.version ?? 0)
    const record = await tunerNow()
      .read()
      .catch(() => null)
    if (phase === 'done' && bench.get().result === result && (record?.version ?? 0) > known) {
      bench.forScreen.writeAgain()
    }
  }

  return {
    ...bench.forScreen,
    refresh: () => void refresh(),
    /** How long the server has been waited for, in ms. */
    waited: waited as Readable<number>,

    run: async (input: string) => {
      if (bench.get().phase === 'running') return
      const tuner = tunerNow()
      const paragraph = checkParagraph(input, COMBINED_RULES, tuner.identity)
      if (!paragraph) return
      if ('reply' in paragraph) return bench.change({ care: paragraph.reply })

      bench.nextRun()
      const from = startLabel(bench.get().card)
      const fresh = { ...NO_RUN, from, care: '', draft: input }
      if (paragraph.kind === 'locked') {
        const result = lockedOutcome(paragraph.name, paragraph.said)
        const lines = terminalScript(result, { from })
        return bench.change({ ...fresh, phase: 'failed', result, lines, shown: lines.length })
      }
      waited.set(0)
      bench.change({ ...fresh, phase: 'running', lines: terminalScript({}, { from }), shown: 1 })
      await send(tuner, paragraph.text, from)
    },

    skip: finish,

    undo: async () => {
      const { result, call } = bench.get()
      const version = result?.previous_version
      if (!result || version === undefined || !canUndo(bench.get())) return
      const change = bench.forThisRun()
      change({ undo: { state: 'busy', text: `正在撤回到 v1.${version}…` } })
      const tuner = tunerNow()
      const told = await undoRewrite(tuner, result, version)
      if (told.undone) tuner.giveCallBack(call)
      change(told)
    },
  }
}
