import { ownerAgeFromText } from '@/companion/language/ownerAge/ownerAge'
import { type Fields, isFields, numberOf } from '@/lib/shape'
import { planCard } from '../bodyCards'
import { offerHealth } from '../bodyState'
import { ageInDoubt, askAge, refuseGoal, refuseStoredGoal, resumeFields, stopForMinor } from '../guard'
import type { SlimProfile } from '../rules/record'
import { isCredibleAge, isMinor, MINOR_LINE } from '../rules/refusal'
import { isGoal } from '../rules/targets'
import { type BodyItem, fail, type ToolRun } from './toolRun'

const NO_CUT_WITHOUT_AGE = '年龄不说也行。不过不知道你多大，减脂的计划我先不排、这个目标也先不记；想说了随时告诉我。'

/** The model's own `age` is never believed: it may be a guess, or somebody else's. */
const verifiedAge = ({ age_verified: age }: Fields, text: string): number | null =>
  typeof age === 'number' && Number.isInteger(age) ? age : ownerAgeFromText(text)

/** The line with which the user's age, or the doubt about it, ends the action; null lets it go on. */
async function settleAge({ body, text, now }: ToolRun, sent: Fields, verified: number | null): Promise<string | null> {
  const { profile } = body
  const claimed = numberOf(sent.age)
  const unverified = claimed !== null && claimed !== verified
  if (unverified && !isMinor(profile) && (!isCredibleAge(profile.age) || claimed < 18)) return askAge(body, now)

  const age = isCredibleAge(verified) ? verified : (profile.age ?? null)
  if (isMinor({ age })) {
    await stopForMinor(body, age)
    return MINOR_LINE
  }
  if (isCredibleAge(age)) {
    // The age is stored at once, also when the goal is refused: the user no longer counts as a minor.
    if (isMinor(profile)) await body.saveProfile({ age, ageAsked: true })
    return null
  }
  const wantsCut = sent.goal === 'cut'
  if (sent.skip !== 'age') return wantsCut || ageInDoubt(profile, text, now) ? askAge(body, now) : null
  if (!wantsCut) return null
  await body.saveProfile({ ageAsked: true }).catch(() => {})
  return NO_CUT_WITHOUT_AGE
}

/** What the action tells about the user, without the goal. */
function detailsOf({ sex, heightCm: height, skip }: Fields, age: number | null): SlimProfile {
  const heightCm = numberOf(height) ?? 0
  return {
    ...((sex === 'm' || sex === 'f') && { sex }),
    ...(heightCm >= 120 && { heightCm }),
    ...(isCredibleAge(age) && { age, agePending: undefined }),
    ...(skip === 'height' && { heightAsked: true }),
    ...(skip === 'age' && { ageAsked: true, agePending: undefined }),
  }
}

export async function setGoal(run: ToolRun): Promise<BodyItem[]> {
  const { args, result, text, body, danger, now } = run
  const sent = isFields(result.saved) ? result.saved : args
  const age = verifiedAge(sent, text)
  const ageLine = await settleAge(run, sent, age)
  if (ageLine) return fail(ageLine)

  const details = detailsOf(sent, age)
  const profile = { ...body.profile, ...details }
  // The stored goal is checked before the new one: if only the new one were refused, the old one would stay.
  const withdrawn = details.heightCm ? refuseStoredGoal(profile, body.kg, now) : null
  if (withdrawn) {
    await body.saveProfile({ ...details, ...withdrawn.fields })
    return fail(withdrawn.line)
  }
  const goal = isGoal(sent.goal) ? sent.goal : null
  // Judged without the user's words, so a paused profile always refuses: the user resumes first.
  const refusal = goal && refuseGoal({ profile, kg: body.kg, goal, danger }, now)
  if (refusal) {
    if (refusal.fields) await body.saveProfile(refusal.fields)
    return fail(refusal.line)
  }

  const healthOn = Boolean(result.complete) && (await offerHealth(profile))
  await body.saveProfile({ ...details, ...(goal && { goal, ...resumeFields(profile) }), ...(healthOn && { healthOn }) })
  return result.complete ? [planCard(false)] : []
}
