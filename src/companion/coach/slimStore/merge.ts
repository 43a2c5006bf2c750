// Three-way merges: what a writer changed, from `base` to `next`, is made again on what lies on disk now.

import type { Fields } from '@/lib/shape'
import type { Entry, SlimProfile, SlimRecord } from '../rules/record'

/** A merge sequence is the time in ms with a counter in its last three digits. */
const SEQS_PER_MS = 1000

let counter = 0

export function nextSeqLocal(): number {
  counter = (counter + 1) % SEQS_PER_MS
  return Date.now() * SEQS_PER_MS + counter
}

const jsonOf = (value: unknown) => JSON.stringify(value ?? null)

/** Whether a key was last changed after `seq`. A time in the future comes from a wrong clock, and doesn't count. */
const isLater = (generation = 0, seq: number) => generation > seq && Math.floor(generation / SEQS_PER_MS) <= Date.now()

/** With a `seq`, a key that a later write has changed stays as it is. The same `seq` again is a retry, and applies. */
export function mergeProfile(
  base: SlimProfile,
  next: SlimProfile,
  disk: SlimProfile,
  seq?: number | null,
): SlimProfile {
  const [before, after]: [Fields, Fields] = [{ ...base }, { ...next }]
  const merged: Fields = { ...disk }
  const generations = { ...disk._gen }
  for (const key of Object.keys({ ...before, ...after })) {
    if (key === '_gen' || jsonOf(after[key]) === jsonOf(before[key])) continue
    if (seq && isLater(generations[key], seq)) continue
    if (after[key] === undefined) delete merged[key]
    else merged[key] = after[key]
    if (seq) {
      generations[key] = seq
      merged._gen = generations
    }
  }
  return merged
}

/** The entries of `list` without those of `taken`; each of these takes away one equal entry, the earliest. */
function minus<T>(list: T[], taken: T[]): T[] {
  const counts = new Map<string, number>()
  for (const text of taken.map(jsonOf)) counts.set(text, (counts.get(text) ?? 0) + 1)
  return list.filter((entry) => {
    const text = jsonOf(entry)
    const left = counts.get(text) ?? 0
    counts.set(text, left - 1)
    return left <= 0
  })
}

/** A writer removes only what it saw, and what a retried action wrote before is not added again. */
export function mergeList<T extends Entry>(base: T[], next: T[], disk: T[]): T[] {
  const kept = minus(disk, minus(base, next))
  const written = new Set(kept.map(({ eid }) => eid))
  return [...kept, ...minus(next, base).filter(({ eid }) => !eid || !written.has(eid))]
}

export const mergeSlim = (base: SlimRecord, next: SlimRecord, disk: SlimRecord, seq?: number | null): SlimRecord => ({
  profile: mergeProfile(base.profile, next.profile, disk.profile, seq),
  weights: mergeList(base.weights, next.weights, disk.weights),
  meals: mergeList(base.meals, next.meals, disk.meals),
  workouts: mergeList(base.workouts, next.workouts, disk.workouts),
})
