// Getting to know the user; stopping and going on.

import { planCard } from '../bodyCards'
import { type OpenBody, offerHealth } from '../bodyState'
import {
  ageInDoubt,
  askAge,
  pauseFields,
  RESUME_IN_DANGER,
  refuseGoal,
  refuseStoredGoal,
  resumeFields,
  stopForMinor,
} from '../guard'
import { nextOnboardAsk } from '../rules/lines'
import { todayPlan } from '../rules/plans'
import { isMinor, MINOR_LINE } from '../rules/refusal'
import { goalKind } from '../rules/targets'
import { pauseRemindLine, stopSlimRemind } from '../slimRemind'
import { ask, type Command, type Reply, refuse } from './command'

/** After `prefix`, the next question; when none is left, today's plan. */
async function askNext(prefix: string, body: OpenBody): Promise<Reply> {
  // The question is chosen from `body.profile`, which after a save gives the profile as stored. So
  // the callers save their answer first and call this last; otherwise the question just answered
  // would still look open.
  const next = nextOnboardAsk(body.profile)
  if (next) return ask(prefix + next.line, next.pending)
  // True only when the user has just allowed it. The flag is saved before the next line reads
  // `healthOn` again, so someone who links the store now is told that the scale's number arrives
  // by itself.
  if (await offerHealth(body.profile)) await body.saveProfile({ healthOn: true })
  const weighing = body.profile.healthOn ? '秤一称，数会自己跑到我这儿。' : '每天早上称完告诉我一声就行。'
  return { line: `${prefix}都记住啦！${weighing}${todayPlan().title}。`, cards: [planCard(false)] }
}

export const setGoal: Command<'set_goal'> = async ({ text, body, danger, now }, { goal }) => {
  const { profile, kg } = body
  if (ageInDoubt(profile, text, now)) return ask(await askAge(body, now), 'age')
  // The user's words go into this check. The `set_goal` tool leaves them out, and there a paused
  // profile refuses every goal.
  const refusal = refuseGoal({ profile, kg, text, goal, danger }, now)
  if (refusal) {
    if (refusal.fields) await body.saveProfile(refusal.fields)
    return refuse(refusal.line)
  }
  // Goal and resume fields go in with one save, so a failure can't leave a new goal under an old
  // pause.
  await body.saveProfile({ goal, ...resumeFields(profile) })
  const { name } = goalKind(goal)
  // `profile` was taken before the save and gives the former goal. `body.profile` would hold the
  // new one by now, and every choice would read as a repeat.
  return askNext(profile.goal === goal ? `咱们本来就是${name}，` : `好，咱们一起${name}！`, body)
}

export const setSex: Command<'set_sex'> = async ({ body }, { sex }) => {
  await body.saveProfile({ sex })
  return askNext('好～', body)
}

export const setHeight: Command<'set_height'> = async ({ body, now }, { cm }) => {
  // The stored goal is judged with the new height, before that height is saved.
  const refusal = refuseStoredGoal({ ...body.profile, heightCm: cm }, body.kg, now)
  // A refusal doesn't discard the height: both are stored together, and the refusal's fields come
  // last so that they win. A skipped height still sets `heightAsked`.
  await body.saveProfile({ heightCm: cm, heightAsked: true, ...refusal?.fields })
  return refusal ? refuse(refusal.line) : askNext(cm ? `${cm}，记下了。` : '好，跳过。', body)
}

export const setAge: Command<'set_age'> = async ({ body }, { age }) => {
  // Judges the age just given and not the stored one. A minor leaves here, so the save below and
  // the next question are for others only.
  if (isMinor({ age })) {
    await stopForMinor(body, age)
    return refuse(MINOR_LINE)
  }
  await body.saveProfile({ age, ageAsked: true, agePending: undefined })
  return askNext(age ? `${age} 岁，记下了。` : '好。', body)
}

export const optOut: Command<'opt_out'> = async ({ body }) => {
  // The pause is stored before the reminder is touched. If this save rejects, the reminder stays
  // as it was.
  await body.saveProfile(pauseFields(body.profile))
  const doubt = pauseRemindLine(await stopSlimRemind())
  if (doubt) return { line: doubt, mood: 'thinking' }
  return { line: '好，体重的事豆卷不提了，早上也不叫你称。哪天想练了，说一声「恢复陪练」就行。', mood: 'shy' }
}

export const resume: Command<'resume'> = async ({ body, danger }) => {
  // Checked before the save, so in danger a pause stays in force.
  if (danger) return refuse(RESUME_IN_DANGER)
  // The pause also ends when there is no goal: a paused profile would refuse the one that is asked for next.
  await body.saveProfile(resumeFields(body.profile))
  const { goal } = body.profile
  return goal ? { line: `好，接着陪你${goalKind(goal).name}！` } : askNext('好呀！', body)
}
