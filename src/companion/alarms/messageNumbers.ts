import { createChain } from '@/lib/chain'
import type { AlarmKind } from './alarmPlan/plan'

// The server may answer in any order. So each alarm remembers which words have settled it, and older ones no longer
// change it. They may still change the other alarm.

let given = 0

/** Numbers whatever the user says or does. A clock would not do: it can be set back. */
export const nextNumber = (): number => ++given

export const newestNumber = (): number => given

/** By their numbers, the words that the server has yet to answer, or need not answer any more; empty for a recording. */
export const unanswered = new Map<number, string>()

/** The numbers of the words that settled an alarm, oldest first. */
const settledBy: Record<AlarmKind, number[]> = { wake: [], bed: [] }
const lastOn = (kind: AlarmKind) => settledBy[kind].at(-1) ?? 0
/** The newest number at the time when each was settled. */
const newestThen: Record<AlarmKind, number> = { wake: 0, bed: 0 }

/**
 * Settles these alarms, whether or not there is anything to change: who wants no call may have asked for one that is
 * still on its way. Gives those on which no newer word was said.
 */
export function settle(number: number, kinds: readonly AlarmKind[]): AlarmKind[] {
  const open = kinds.filter((kind) => lastOn(kind) <= number)
  for (const kind of open) {
    if (lastOn(kind) === number) continue
    settledBy[kind].push(number)
    newestThen[kind] = given
  }
  return open
}

/** Older words have settled one of the alarms only after these were said, so the server couldn't know of it. */
export const wasSettledMeanwhile = (number: number, kinds: readonly AlarmKind[]): boolean =>
  kinds.some((kind) => lastOn(kind) < number && newestThen[kind] >= number)

/** Newer words have settled an alarm that these words had settled. */
export const isOvertaken = (number: number): boolean =>
  Object.values(settledBy).some((numbers) => numbers.includes(number) && numbers.at(-1) !== number)

const inTurn = createChain()

/**
 * Changes those of the alarms on which no newer word was said; null when there are none. One change waits for the
 * other, since `applyAlarm` merges quick calls, and only the last could tell what came of it.
 */
export const changeAlarms = <Result>(
  number: number,
  kinds: readonly AlarmKind[],
  change: (open: AlarmKind[]) => Promise<Result>,
): Promise<Result | null> =>
  inTurn(async () => {
    const open = settle(number, kinds)
    return open.length > 0 ? change(open) : null
  })
