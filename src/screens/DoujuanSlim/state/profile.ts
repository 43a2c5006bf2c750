// What the screen may store of an adult's profile.

import { refuseGoal, refuseStoredGoal } from '@/companion/coach/guard'
import type { SlimProfile } from '@/companion/coach/rules/record'
import { isMinor } from '@/companion/coach/rules/refusal'
import type { BodyState } from '@/companion/coach/rules/weights'

/** What the setup card, the profile form or a goal pill hands in. */
export type ProfileFields = Pick<SlimProfile, 'sex' | 'heightCm' | 'age' | 'goal'>

interface Judged {
  /** To be stored. */
  fields: SlimProfile
  /** Why there is no goal among them. */
  refusal?: string
}

/** A refused goal is left out; the other fields are stored all the same. */
export function judgeProfile(
  { data: { profile: before }, sum }: BodyState,
  { goal, ...details }: ProfileFields,
  danger: string | null,
  now: number,
): Judged {
  // A pause refuses no goal here: its line asks for a spoken command, which this screen doesn't take.
  const profile = { ...before, ...details, paused: false }
  // A slip of the finger, 3 for 30, paused the coaching; putting it right undoes that.
  const grownUp = isMinor(before) && Boolean(details.age) && !before.dnd
  const fields = { ...details, ...(grownUp && { paused: false }) }
  const kg = sum?.kg ?? null
  const newHeight = profile.heightCm !== before.heightCm
  const refusal = goal
    ? refuseGoal({ profile, kg, goal, danger }, now)
    : newHeight && refuseStoredGoal(profile, kg, now)
  if (refusal) return { fields: { ...fields, ...refusal.fields }, refusal: refusal.line }
  return { fields: { ...fields, ...(goal && { goal }) } }
}
