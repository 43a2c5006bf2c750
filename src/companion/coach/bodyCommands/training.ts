/*
 * Answers requests about today's training: it shows the plan, swaps it for a light one, and
 * records or takes back a workout. Each command reads the open record in `body` and writes through
 * its save methods, which replace `body.state`; whatever is read from `body` after a save is
 * therefore the new state.
 */
import { planCard } from '../bodyCards'
import { ageInDoubt, askAge, PLAN_IN_DANGER } from '../guard'
import { justTrained, trainedToday, withoutLastWorkout, withWorkout } from '../rules/edits'
import { NOTHING_TO_UNDO, workoutDoneLine } from '../rules/lines'
import { effectivePlan, LIGHT_PLAN, todayPlan } from '../rules/plans'
import { dayKey } from '../rules/units'
import { ask, type Command, refuse } from './command'

export const plan: Command<'plan'> = async ({ text, body, danger, now }) => {
  const { profile, state } = body
  // Danger comes first, then doubt about the age, then a missing goal, so nobody is asked for a
  // goal while one of the other two stands in the way.
  if (danger) return refuse(PLAN_IN_DANGER)
  if (ageInDoubt(profile, text, now)) return ask(await askAge(body, now), 'age')
  if (!profile.goal) return ask('先告诉我想瘦、还是想练出薄肌？', 'goal')
  const trained = trainedToday(state.data, now)
  const { title, line } = effectivePlan(profile, now)
  return {
    line: trained ? '今天已经练过啦，歇着也是在长肌肉。' : `${title}。${line}`,
    cards: [planCard(trained, profile)],
    mood: 'talking',
  }
}

export const lighter: Command<'lighter'> = async ({ body, now }, { pain }) => {
  // Stored as a day key, so it marks this one day. The card below reads `body.profile` after this
  // save and so gets the light day too.
  await body.saveProfile({ lightDay: dayKey(now) })
  const light = `今天换轻的：${LIGHT_PLAN.line}`
  return {
    line: pain ? `疼就别硬撑。${light}要是疼得厉害或者肿了，去看看医生。` : `累了就别硬撑。${light}`,
    cards: [planCard(false, body.profile)],
    mood: 'talking',
  }
}

export const workoutDone: Command<'done'> = async ({ body, now }, { cardio }) => {
  if (justTrained(body.state.data, now)) {
    return { line: '刚才那次已经记上啦，不重复算。要是又练了一场，过会儿再跟我说。', mood: 'talking' }
  }
  const planned = todayPlan(now).kind
  // Cardio the user names beats the plan. Otherwise the planned kind counts, except that a workout
  // on a rest day is recorded as a walk.
  const kind = cardio ? 'cardio' : planned === 'rest' ? 'walk' : planned
  await body.save((record) => withWorkout(record, { t: now, kind }))
  return { line: workoutDoneLine(kind) }
}

export const undoWorkout: Command<'undo_workout'> = async ({ body, now }) => {
  // Gives the whole record without the entry, or nothing when there is none to take back; only
  // then is the save skipped.
  const undone = withoutLastWorkout(body.state.data, now)
  if (!undone) return { line: NOTHING_TO_UNDO, mood: 'thinking' }
  await body.save(() => undone)
  return { line: '好，刚才那条练完的记录撤掉了。', mood: 'talking' }
}
