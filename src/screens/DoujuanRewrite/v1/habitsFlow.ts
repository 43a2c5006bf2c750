import { wasRefused } from '@/api/request'
import type { RewriteResult, TuningCard } from '@/api/tuning'
import type { CallChange } from '@/companion/look/callChange'
import { CALL_REFUSED } from '@/companion/look/checks'
import { checkParagraph } from '@/companion/persona/paragraph'
import { TUNING_RULES } from '@/companion/persona/rules/locks'
import { isStill, type Tuner, takeLostCall } from '@/companion/persona/tuner'
import { errorText } from '@/lib/errorText'
import { type BenchState, createWorkbench } from '../workbench'

// The older rewrite, for a record without a look: a paragraph changes the companion's habits only.

interface Outcome extends RewriteResult {
  /** Nobody can tell whether the change took. */
  unknown?: boolean
}

interface Run {
  result: Outcome | null
  /** How many rows are shown: first the steps, then the change lines. */
  shown: number
  undoing: boolean
  undone: boolean
  undoError: string
  /** The new form of address and the old one, for the undo. */
  call: CallChange
}

export type HabitsState = BenchState & Run
export type HabitsFlow = ReturnType<typeof createHabitsFlow>

const NO_RUN: Run = { result: null, shown: 0, undoing: false, undone: false, undoError: '', call: null }

/** The work is on show for at least this long, counted from sending. */
const SHORTEST_MS = 3000
const LONGEST_MS = 8000
const READABLE_MS = 180

const delayOf = (items: number) => Math.min(Math.max(SHORTEST_MS / items, READABLE_MS), LONGEST_MS / items)

const lockedOutcome = (name: string, said: string): Outcome => ({
  ok: false,
  reply: `这个我改不了——${name}是锁死的，谁说都改不了。把那部分去掉再说一遍。`,
  steps: [{ name: '安全校验', ok: false, note: name }],
  refused: [{ text: said, reason: `${name}是锁死的` }],
})

function failedOutcome(error: unknown, unknown: boolean): Outcome {
  const message = errorText(error)
  const why = wasRefused(error) ? message : `网络打了个盹（${message}）`
  return {
    ok: false,
    unknown,
    reply: `${why}，${unknown ? '还没确认改没改成' : '没改成'}。`,
    steps: [{ name: '读懂你的话', ok: false, note: message }],
  }
}

export function titleOf({ phase, result, undone }: HabitsState): string {
  if (undone) return '已撤回'
  if (phase === 'done') return '更新完成 ✓'
  return result?.unknown ? '还没确认改没改成' : '这次没改成'
}

export function createHabitsFlow(tunerNow: () => Tuner, card: TuningCard | null = null) {
  const bench = createWorkbench(NO_RUN, card, tunerNow)

  const finish = () => {
    const { phase, result } = bench.get()
    if (phase !== 'running' || !result) return
    bench.stopTimers()
    bench.takeCard(result.card)
    bench.change({ phase: result.ok ? 'done' : 'failed' })
  }

  function replay(result: Outcome, sentAt: number) {
    const items = Math.max(1, (result.steps?.length ?? 0) + (result.diff?.length ?? 0))
    const show = (shown: number) => {
      bench.change({ shown })
      if (shown < items) bench.after(delayOf(items), () => show(shown + 1))
      else bench.after(Math.max(0, sentAt + SHORTEST_MS - Date.now()), finish)
    }
    bench.change({ result })
    show(1)
  }

  async function send(tuner: Tuner, text: string): Promise<{ result: Outcome; call: CallChange }> {
    const start = bench.get().card?.payload?.version
    try {
      const result = await tuner.rewrite(text, start ?? null)
      return { result, call: result.ok ? tuner.takeCall(result.diff) : null }
    } catch (error) {
      const record = await bench.read(tuner).catch(() => null)
      const unchanged = wasRefused(error) || isStill(start, record)
      return { result: failedOutcome(error, !unchanged), call: await takeLostCall(tuner, { text, start, record }) }
    }
  }

  return {
    ...bench.forScreen,

    run: async (input: string) => {
      if (bench.get().phase === 'running') return
      const tuner = tunerNow()
      const paragraph = checkParagraph(input, TUNING_RULES, tuner.identity)
      if (!paragraph) return
      if ('reply' in paragraph) return bench.change({ care: paragraph.reply })

      bench.nextRun()
      const fresh = { ...NO_RUN, care: '', draft: input }
      if (paragraph.kind === 'locked') {
        return bench.change({ ...fresh, phase: 'failed', result: lockedOutcome(paragraph.name, paragraph.said) })
      }
      bench.change({ ...fresh, phase: 'running' })
      const sentAt = Date.now()
      const { result, call } = await send(tuner, paragraph.text)
      bench.change({ call })
      replay(call === 'refused' ? { ...result, reply: `${result.reply}${CALL_REFUSED}。` } : result, sentAt)
    },

    skip: finish,

    undo: async () => {
      const { result, undoing, call } = bench.get()
      if (result?.previous_version === undefined || undoing) return
      const change = bench.forThisRun()
      change({ undoing: true, undoError: '' })
      try {
        const tuner = tunerNow()
        const { ok = false, reply, card } = await tuner.rollBack(result.previous_version)
        if (ok) tuner.giveCallBack(call)
        bench.takeCard(card)
        change({ undoing: false, undone: ok, undoError: ok ? '' : reply || '没撤成' })
      } catch (error) {
        change({ undoing: false, undoError: errorText(error) })
      }
    },
  }
}
