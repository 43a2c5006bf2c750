// Who is not coached: a minor, someone whose age is in doubt, someone who was unwell a moment ago, someone who is
// thin already. Spoken commands, the server's tools and the coach screen each choose which of these they ask.

import { ageMentionUnresolved, ownerAgeFromText } from '@/companion/language/ownerAge/ownerAge'
import { fixedLine } from '@/lib/fixedLine'
import type { OpenBody } from './bodyState'
import { withProfile, withWeight } from './rules/edits'
import type { SlimProfile, WeightEntry } from './rules/record'
import { type GoalRequest, goalRefusal, isCredibleAge, underweight } from './rules/refusal'
import { HOUR_MS } from './rules/units'
import { stopSlimRemind } from './slimRemind'

export const PLAN_IN_DANGER = fixedLine('刚才还不舒服，今天先不排练；等你跟我说缓过来了再说。')
export const RESUME_IN_DANGER = fixedLine('刚才还不舒服，陪练先不恢复；等你跟我说缓过来了再说。')

const AGE_QUESTION =
  '先问清楚一句：你现在几岁？说一个现在的岁数（比如「我今年二十五」），我再给你排；快到的、估计的、别人说的岁数我先不算。'
const AGE_PENDING_MS = 24 * HOUR_MS

/** The age is unknown, and the text names one that may not be the user's, or leaves the coach's question open. */
export function ageInDoubt({ age, agePending }: SlimProfile, text: string, now: number): boolean {
  if (isCredibleAge(age)) return false
  const wasAsked = agePending !== undefined && now - agePending < AGE_PENDING_MS
  return ageMentionUnresolved(text) || (wasAsked && ownerAgeFromText(text) === null)
}

/** Stores that the age was asked for, and gives the question, even when that could not be stored. */
export async function askAge(body: OpenBody, now: number): Promise<string> {
  await body.saveProfile({ agePending: now }).catch(() => {})
  return AGE_QUESTION
}

/** Stores a minor's age, and the `details` told with it. The goal goes, and coaching and calls to the scale stop. */
export async function stopForMinor(body: OpenBody, age: number | null, details: SlimProfile = {}): Promise<void> {
  await body.saveProfile({ ...details, age, ageAsked: true, agePending: undefined, goal: null, paused: true })
  await stopSlimRemind()
}

/** A pause that is asked for during do-not-disturb outlasts it: coming back restores neither coaching nor reminder. */
export const pauseFields = ({ dnd }: SlimProfile): SlimProfile =>
  dnd?.prev
    ? { paused: true, dnd: { ...dnd, prev: { ...dnd.prev, paused: true, slimRemind: false } } }
    : { paused: true }

/** Coaching that begins again during do-not-disturb isn't paused by coming back either. */
export const resumeFields = ({ dnd }: SlimProfile): SlimProfile =>
  dnd?.prev ? { paused: false, dnd: { ...dnd, prev: { ...dnd.prev, paused: false } } } : { paused: false }

export interface Refusal {
  line: string
  /** To be stored together with the refusal, if anything. */
  fields: SlimProfile | null
}

/** `goalRefusal`, with the mark that holds the first refusal of someone underweight for the next hours. */
export function refuseGoal(request: GoalRequest, now: number): Refusal | null {
  const line = goalRefusal(request, now)
  if (!line) return null
  const startsHold = underweight(request.profile, request.kg) && !request.profile?.bmiRefusedAt
  return { line, fields: startsHold ? { bmiRefusedAt: now } : null }
}

/** The goal is asked for before the height, so it may only now turn out that it should have been refused. */
export function refuseStoredGoal(profile: SlimProfile, kg: number | null, now: number): Refusal | null {
  if (!profile.goal || !underweight(profile, kg)) return null
  const refusal = refuseGoal({ profile: { ...profile, paused: false }, kg, goal: profile.goal }, now)
  return refusal && { ...refusal, fields: { ...refusal.fields, goal: null } }
}

/**
 * Stores the day's weight. The first often comes after goal and height, so it too may show that there is nothing
 * to lose: then the goal goes, and the refusal is given. No hold begins, since the number may have been misheard.
 */
export async function saveWeight(body: OpenBody, weight: WeightEntry): Promise<string | null> {
  const refusal = body.profile.goal === 'cut' ? refuseStoredGoal(body.profile, weight.v, weight.t) : null
  await body.save((record) => withProfile(withWeight(record, weight), refusal ? { goal: null } : {}))
  return refusal?.line ?? null
}
