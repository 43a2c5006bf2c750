import type { TuningCard, TuningState } from '@/api/tuning'
import type { Tuner } from '@/companion/persona/tuner'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'

// What both rewrite screens stand on: a state that stops changing when the screen is left, timers that
// end with it, and the card of the companion as it is now.

export interface BenchState {
  phase: 'write' | 'running' | 'done' | 'failed'
  card: TuningCard | null
  /** What the phone itself answers to the last paragraph, as to a cry for help; empty when it was sent. */
  care: string
  /** What the writing begins with: the last paragraph, unless it took effect. */
  draft: string
}

export function createWorkbench<Own>(own: Own, card: TuningCard | null, tunerNow: () => Tuner) {
  type State = BenchState & Own
  const state = createStore<State>({ ...own, phase: 'write', card, care: '', draft: '' })
  const timers = new Set<() => void>()
  let open = false
  let runs = 0
  let cards = 0

  const change = (part: Partial<BenchState> | Partial<State>) => {
    if (open) state.update((now) => ({ ...now, ...part }))
  }

  const takeCard = (next: TuningCard | null | undefined) => {
    if (!next) return
    cards++
    change({ card: next })
  }

  /** Reads the record, and takes its card unless a newer one came. The version on it later settles a lost reply. */
  const read = async (tuner: Tuner): Promise<TuningState | null> => {
    const isNewest = stillSame(() => cards)
    const record = await tuner.read()
    if (isNewest()) takeCard(record?.card)
    return record
  }

  const stopTimers = () => {
    for (const stop of timers) stop()
    timers.clear()
  }

  /** Starts a timer that ends with the screen, unless that was left. `start` gives the function that stops it. */
  const time = (start: () => () => void) => {
    if (open) timers.add(start())
  }

  return {
    get: state.getSnapshot,
    change,
    takeCard,
    read,
    time,
    stopTimers,
    after: (ms: number, step: () => void) =>
      time(() => {
        const timer = setTimeout(step, ms)
        return () => clearTimeout(timer)
      }),

    nextRun: () => void runs++,
    /** Gives a `change` that works until another paragraph is run: a late undo must not speak of the next rewrite. */
    forThisRun: () => {
      const same = stillSame(() => runs)
      return (part: Partial<State>) => same() && change(part)
    },

    forScreen: {
      getSnapshot: state.getSnapshot,
      subscribe: state.subscribe,
      /** The screen is there until the returned function is called. What was sent goes on after that. */
      open: () => {
        open = true
        return () => {
          open = false
          stopTimers()
        }
      },
      refresh: () => void read(tunerNow()).catch(() => {}),
      writeAgain: () => {
        const { phase, draft } = state.getSnapshot()
        change({ phase: 'write', draft: phase === 'done' ? '' : draft })
      },
    },
  }
}
