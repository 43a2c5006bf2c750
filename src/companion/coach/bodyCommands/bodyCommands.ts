// Talk about weight, food and training, answered on the phone without the server.

import { ownerAgeFromText } from '@/companion/language/ownerAge/ownerAge'
import { inJin } from '@/companion/language/spokenWeight/spokenWeight'
import { petText } from '@/companion/mascot/activity'
import { dangerOf } from '@/companion/safety/safetyGate/safetyGate'
import { identityOf, type Someone } from '@/services/account/identity'
import { openBody } from '../bodyState'
import { stopForMinor } from '../guard'
import { voiceSafe } from '../rules/lines'
import { isCredibleAge, isMinor, MINOR_LINE } from '../rules/refusal'
import { type BodyPending, type BodyRoute, routeBody } from '../rules/routeBody'
import { SlimStoreError } from '../slimStore/slimStore'
import { type BodyAnswer, type Command, refuse, type Said } from './command'
import { clarifyBuy, fixMeal, logMeal, tellIntake, unknownMeal } from './meals'
import { optOut, resume, setAge, setGoal, setHeight, setSex } from './profile'
import { lighter, plan, undoWorkout, workoutDone } from './training'
import { goalStatus, logWeight, week, weigh } from './weight'

type Kind = Exclude<BodyRoute['kind'], 'chat'>

const COMMANDS: { [K in Kind]: Command<K> } = {
  set_goal: setGoal,
  set_sex: setSex,
  set_height: setHeight,
  set_age: setAge,
  opt_out: optOut,
  resume,
  weigh,
  weight: logWeight,
  week,
  goal_status: goalStatus,
  plan,
  lighter,
  done: workoutDone,
  undo_workout: undoWorkout,
  meal: logMeal,
  meal_fix: fixMeal,
  meal_unknown: unknownMeal,
  clarify_buy: clarifyBuy,
  intake: tellIntake,
}

/** A minor's weigh-ins and meals are still recorded here; the server's tools refuse those too. */
const ADULTS_ONLY: Kind[] = ['set_goal', 'set_sex', 'set_height', 'resume', 'plan', 'lighter', 'done']

/** A record that can't be read looks empty, and these would wrongly say that there is nothing to take back. */
const TAKES_BACK: Kind[] = ['undo_workout', 'meal_fix']

const NOT_STORED = '这个没记上——手机里存不进去，等会儿再跟我说一次？'

/** By the stored age, or by one that is told in the same breath: 我15岁想要腹肌. */
async function speaksAsMinor({ body, text }: Said): Promise<boolean> {
  if (isMinor(body.profile)) return true
  const age = ownerAgeFromText(text)
  if (!isCredibleAge(age) || !isMinor({ age })) return false
  await stopForMinor(body, age)
  return true
}

/** Carries out a route; null for one that is not the coach's. A failed save rejects with a `SlimStoreError`. */
async function doBody(
  route: BodyRoute,
  { user, text = '' }: { user: Someone; text?: string },
): Promise<BodyAnswer | null> {
  const { kind } = route
  if (kind === 'chat') return null
  const body = await openBody(user)
  if (body.state.data.readFailed && TAKES_BACK.includes(kind)) throw new SlimStoreError('unknown_base')
  const said = { text, body, danger: dangerOf(identityOf(user)), now: Date.now() }
  const command = COMMANDS[kind] as Command<Kind>
  const reply =
    ADULTS_ONLY.includes(kind) && (await speaksAsMinor(said)) ? refuse(MINOR_LINE) : await command(said, route)
  return { pending: null, mood: 'happy', cards: [], ...reply, line: petText(reply.line) }
}

export interface BodyVoiceResult extends BodyAnswer {
  /** The line without its numbers. */
  speak: string
  /** Nothing was stored. */
  failed?: true
}

/** The coach's answer to an utterance, or null when it is no body talk. Never rejects. */
export async function bodyVoice(
  said: string,
  { user, pending = null }: { user: Someone; pending?: BodyPending | null },
): Promise<BodyVoiceResult | null> {
  const text = pending === 'weight' ? inJin(said) : said
  const route = routeBody(text, pending)
  if (!route) return null
  try {
    const answer = await doBody(route, { user, text })
    return answer && { ...answer, speak: voiceSafe(answer.line) }
  } catch {
    return { line: NOT_STORED, speak: NOT_STORED, pending, mood: 'thinking', cards: [], failed: true }
  }
}
