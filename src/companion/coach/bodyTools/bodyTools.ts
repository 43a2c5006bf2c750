// The server's model never touches the body record. It names one of these tools, and the phone carries it out.

import { WEIGHT_NOT_HEARD } from '@/companion/language/spokenWeight/spokenWeight'
import { petText } from '@/companion/mascot/activity'
import { dangerOf } from '@/companion/safety/safetyGate/safetyGate'
import { type Fields, numberOf, textOf } from '@/lib/shape'
import { identityOf, type Someone } from '@/services/account/identity'
import { bodyCard, mealCard, planCard, weightCard } from '../bodyCards'
import { openBody } from '../bodyState'
import { ageInDoubt, askAge, PLAN_IN_DANGER, pauseFields, RESUME_IN_DANGER, resumeFields, saveWeight } from '../guard'
import {
  justTrained,
  mealOf,
  recentMeal,
  trainedToday,
  withMeal,
  withoutLastWorkout,
  withWorkout,
} from '../rules/edits'
import { NOTHING_TO_UNDO } from '../rules/lines'
import { isMinor, MINOR_LINE } from '../rules/refusal'
import { resumedByOwnerLocal } from '../rules/routeBody'
import { pauseRemindLine, stopSlimRemind } from '../slimRemind'
import { slimFailLine, unreadableLine } from '../slimStore/slimStore'
import { setGoal } from './setGoal'
import { type BodyItem, fail, type ToolRun } from './toolRun'

export type { BodyItem }

const RETRY_REFUSED = '上回那件手机这边没核清办没办成，我先不重复办，免得改错了别的记录；你看一眼记录，不对再跟我说。'
const NOT_THE_OWNER = '陪练照旧停着，目标也不动。真要重新开始，你本人说一句「恢复陪练」。'
export const PAUSE_NOT_STORED = '陪练没停住——手机里存不进去，等会儿再跟我说一次。称体重的提醒我也先没动。'

const field = ({ result, args }: ToolRun, name: string) => result[name] ?? args[name]
const undoes = ({ result, args }: ToolRun) => Boolean(result.undo || args.undo)
const corrects = ({ result, args }: ToolRun) => Boolean(result.corrected || args.correct_last)

async function logWeight(run: ToolRun) {
  const { args, body, stamp } = run
  const kg = numberOf(field(run, 'kg')) ?? 0
  // Without body consent the server gets the user's words with masked numbers, so it may send none.
  if (kg <= 0) return fail(WEIGHT_NOT_HEARD)
  const refusal = await saveWeight(body, { ...stamp, v: kg, ...(args.fix ? { fix: true } : {}) })
  return [weightCard(body.state), ...(refusal ? [{ line: petText(refusal) }] : [])]
}

async function logMeal(run: ToolRun) {
  const { body, stamp, now } = run
  const meal = mealOf({ what: field(run, 'what'), kcal: field(run, 'kcal'), protein: field(run, 'protein') })
  await body.save((record) =>
    withMeal(record, { ...stamp, ...meal }, corrects(run) ? recentMeal(record, now) : undefined),
  )
  return [mealCard(body.state, meal)]
}

async function showPlan({ body, text, danger, now }: ToolRun) {
  if (ageInDoubt(body.profile, text, now)) return fail(await askAge(body, now))
  return danger ? fail(PLAN_IN_DANGER) : [planCard(trainedToday(body.state.data, now), body.profile)]
}

async function markWorkout(run: ToolRun) {
  const { body, stamp, now } = run
  if (undoes(run)) {
    const undone = withoutLastWorkout(body.state.data, now)
    if (!undone) return fail(NOTHING_TO_UNDO)
    await body.save(() => undone)
  } else if (!justTrained(body.state.data, now)) {
    await body.save((record) => withWorkout(record, { ...stamp, kind: textOf(field(run, 'kind')) || 'strength' }))
  }
  return []
}

async function pauseCoaching({ body }: ToolRun): Promise<BodyItem[]> {
  try {
    await body.saveProfile(pauseFields(body.profile))
  } catch (error) {
    return fail(slimFailLine(error, bodyMatter('pause_coaching')) ?? PAUSE_NOT_STORED)
  }
  const doubt = pauseRemindLine(await stopSlimRemind())
  return doubt ? fail(doubt) : [{ receipt: { paused: true, remind: 'off' } }]
}

async function resumeCoaching({ body, text, danger }: ToolRun) {
  if (danger) return fail(RESUME_IN_DANGER)
  if (!resumedByOwnerLocal(text)) return fail(NOT_THE_OWNER)
  await body.saveProfile(resumeFields(body.profile))
  return []
}

interface Tool {
  run(run: ToolRun): Promise<BodyItem[]>
  /** What it stores, in the user's words. A tool without one answers also when the record can't be read. */
  matter?: string
  /** Where a retry finds what the first run wrote. */
  list?: 'weights' | 'meals' | 'workouts'
  adultsOnly?: true
}

const TOOLS = new Map<string, Tool>([
  ['log_weight', { run: logWeight, matter: '体重', list: 'weights', adultsOnly: true }],
  ['log_meal', { run: logMeal, matter: '这顿饭', list: 'meals', adultsOnly: true }],
  ['today_plan', { run: showPlan, adultsOnly: true }],
  ['mark_workout_done', { run: markWorkout, matter: '练完这件', list: 'workouts', adultsOnly: true }],
  ['weekly_report', { run: async ({ result }) => [bodyCard('body.week', result)] }],
  ['set_goal', { run: setGoal, matter: '目标和岁数' }],
  ['pause_coaching', { run: pauseCoaching, matter: '暂停陪练' }],
  ['resume_coaching', { run: resumeCoaching, matter: '恢复陪练', adultsOnly: true }],
])

export const BODY_TOOLS: readonly string[] = [...TOOLS.keys()]

/** What `slimFailLine` calls the thing that a tool could not store. */
export const bodyMatter = (tool: string): string => TOOLS.get(tool)?.matter ?? '这件事'

export interface ExecOptions {
  /** The user's words of this turn. */
  text?: string
  /** The action's id. */
  eid?: string | null
  /** The merge sequence that the executor keeps for this action. */
  seq?: number | null
  /** An earlier run of this action may have reached the record. */
  retry?: boolean
}

/** Carries out one body tool; any other gives no items. A failed save rejects with a `SlimStoreError`. */
export async function applyExec(
  name: string,
  args: Fields,
  result: Fields,
  user: Someone,
  { text = '', eid, seq, retry }: ExecOptions = {},
): Promise<BodyItem[]> {
  const tool = TOOLS.get(name)
  if (!tool) return []
  const body = await openBody(user, seq)
  const { data } = body.state
  if (data.readFailed && tool.matter) return fail(unreadableLine(tool.matter))

  const now = Date.now()
  const stamp = eid ? { t: now, eid } : { t: now }
  const run = { args, result, text, body, danger: dangerOf(identityOf(user)), now, stamp }
  if (retry && eid) {
    if (tool.list && data[tool.list].some((entry) => entry.eid === eid)) return []
    // The first run may have been stored. Then a second one would remove or change another entry.
    if (undoes(run) || corrects(run)) return fail(RETRY_REFUSED)
  }
  return tool.adultsOnly && isMinor(data.profile) ? fail(MINOR_LINE) : tool.run(run)
}
