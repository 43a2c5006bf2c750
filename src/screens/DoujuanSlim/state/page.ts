import type { OpenBody } from '@/companion/coach/bodyState'
import { PLAN_IN_DANGER, resumeFields, saveWeight, stopForMinor } from '@/companion/coach/guard'
import { trainedToday, withWorkout } from '@/companion/coach/rules/edits'
import { workoutDoneLine } from '@/companion/coach/rules/lines'
import { todayPlan } from '@/companion/coach/rules/plans'
import type { Goal } from '@/companion/coach/rules/record'
import { isMinor, MINOR_LINE } from '@/companion/coach/rules/refusal'
import { fatMilestone } from '@/companion/coach/rules/targets'
import { type BodyState, weighLine } from '@/companion/coach/rules/weights'
import { parseWeight, typedWeight, WEIGHT_NOT_HEARD } from '@/companion/language/spokenWeight/spokenWeight'
import { dangerOf } from '@/companion/safety/safetyGate/safetyGate'
import { fixedLine } from '@/lib/fixedLine'
import { createStore } from '@/lib/store'
import { DoujuanNative } from '@/native/doujuanNative'
import { dialogs } from '@/platform/dialogs'
import { haptics } from '@/platform/haptics'
import { identityOf, type Someone } from '@/services/account/identity'
import type { RouteParams } from '@/services/navigation'
import { createMeal } from './meal'
import { judgeProfile, type ProfileFields } from './profile'
import { createRecord } from './record'
import { createReminder, remindsAt } from './reminder'
import { createVoice } from './voice'
import { type CoachState, FIRST_SET } from './workout'

const WELCOMES: Record<Goal, string> = {
  cut: fixedLine('好！一起慢慢瘦下来，豆卷不催你，只陪你。'),
  lean: fixedLine('好！一起练出薄肌——体脂往下、肌肉往上，豆卷天天陪你。'),
  keep: fixedLine('好！咱们稳稳保持，吃够、多动、睡好。'),
}

const HEALTH_LINKED = fixedLine('连上啦！以后秤一称，数自己会跑到豆卷这儿。秤的 App 里记得打开「同步到苹果健康」。')

export type Page = ReturnType<typeof createPage>

/** All that the coach screen does, for one user. Its views are handed this. */
export function createPage(user: Someone) {
  const record = createRecord(user)
  const voice = createVoice()
  const reminder = createReminder()
  const workout = createStore<CoachState | null>(null)
  const manualOpen = createStore(false)
  const formOpen = createStore(false)
  const danger = () => dangerOf(identityOf(user))
  const minor = () => isMinor(record.getSnapshot()?.data.profile ?? {})
  /** The time of the weigh-in that was last spoken about; 0 for "there is none". */
  let toldAt: number | null = null

  function celebrate(line: string) {
    voice.coachSay(line, 'happy')
    haptics.notice('success')
  }

  /** A refusal takes the place of the usual line: a weight that ends the goal is no cause for applause. */
  function tellWeight({ sum }: BodyState, refusal?: string | null) {
    toldAt = sum?.at ?? 0
    const line = weighLine(sum, toldAt)
    if (refusal) voice.coachSay(refusal)
    else if (!sum?.today) voice.show(line)
    else if ((sum.vsPrev ?? 0) < 0) celebrate(line)
    else voice.coachSay(line)
  }

  /** Moves the stored mark of body fat one point at a time, until it has caught up. */
  async function markFat(body: OpenBody) {
    const step = body.profile.goal === 'lean' && fatMilestone(body.state.fatNow, body.profile.fatMark)
    if (!step) return
    await body.saveProfile({ fatMark: step.mark })
    if (step.line) celebrate(step.line)
    await markFat(body)
  }

  async function reloadRecord() {
    void reminder.read()
    const state = await record.load()
    if ((state.sum?.at ?? 0) !== toldAt) tellWeight(state)
    await record.change(markFat)
  }

  /** Gives the refusal, if there is one. `begins`: the user takes up coaching, which ends a pause. */
  async function storeProfile(body: OpenBody, asked: ProfileFields, begins: boolean): Promise<string | undefined> {
    const { age = null } = { ...body.profile, ...asked }
    if (isMinor({ age })) {
      await stopForMinor(body, age, asked)
      await reminder.read()
      return MINOR_LINE
    }
    const { fields, refusal } = judgeProfile(body.state, asked, danger(), Date.now())
    const endsPause = begins && !refusal && body.profile.paused
    await body.saveProfile(endsPause ? { ...fields, ...resumeFields(body.profile) } : fields)
    return refusal
  }

  const changeProfile = (asked: ProfileFields, saved?: (accepted: boolean) => void, begins = false) =>
    record.change(async (body) => {
      const refusal = await storeProfile(body, asked, begins)
      if (refusal) voice.coachSay(refusal)
      saved?.(!refusal)
      await markFat(body)
    })

  async function addWeight(text: string) {
    const kg = typedWeight(text, record.getSnapshot()?.sum?.kg)
    if (kg === null) return voice.show(WEIGHT_NOT_HEARD)
    await record.change(async (body) => {
      const refusal = await saveWeight(body, { t: Date.now(), v: kg })
      manualOpen.set(false)
      tellWeight(body.state, refusal)
    })
  }

  function startWorkout() {
    if (minor()) voice.coachSay(MINOR_LINE)
    else if (danger()) voice.coachSay(PLAN_IN_DANGER)
    else workout.set(FIRST_SET)
  }

  const finishWorkout = (kind: 'strength' | 'cardio') =>
    record.change(async (body) => {
      const t = Date.now()
      // The second of two quick taps.
      if (kind === 'strength' ? !workout.getSnapshot() : trainedToday(body.state.data, t)) return
      await body.save((old) => withWorkout(old, { t, kind }))
      workout.set(null)
      celebrate(workoutDoneLine(kind))
    })

  async function toggleRemind(hour: number, minute: number) {
    const on = !remindsAt(reminder.getSnapshot(), hour, minute)
    if (on && minor()) voice.coachSay(MINOR_LINE)
    else await reminder.set(on, hour, minute)
  }

  async function connectHealth() {
    if (!DoujuanNative.healthAvailable()) {
      return void dialogs.show({ title: '这台手机连不了「健康」', message: '没关系，每天说一句体重，豆卷一样记。' })
    }
    if (!(await DoujuanNative.requestHealth().catch(() => false))) return
    await record.change((body) => body.saveProfile({ healthOn: true }))
    if (!record.getSnapshot()?.data.profile.healthOn) return
    await reloadRecord()
    voice.coachSay(HEALTH_LINKED, 'happy')
  }

  return {
    record,
    voice,
    reminder,
    meal: createMeal(record, voice),
    workout,
    manualOpen,
    formOpen,
    reloadRecord,
    addWeight,
    startWorkout,
    finishWorkout,
    toggleRemind,
    connectHealth,
    chooseGoal: (goal: Goal) => changeProfile({ goal }),
    saveForm: (fields: ProfileFields) => changeProfile(fields, () => formOpen.set(false)),
    finishSetup: (fields: ProfileFields & { goal: Goal }) =>
      changeProfile(fields, (accepted) => accepted && voice.coachSay(WELCOMES[fields.goal], 'happy'), true),
  }
}

/** Does what the route's parameters ask for, each once, also across users: the next one must not inherit a weigh-in. */
export function createRequests() {
  const handled = { coach: 0, at: 0 }
  return async (page: Page, { coach, say, at }: RouteParams['DoujuanSlim'] = {}) => {
    if (coach && coach !== handled.coach) {
      handled.coach = coach
      if (todayPlan().kind === 'strength') page.startWorkout()
    }
    if (say && at && at !== handled.at) {
      handled.at = at
      if (parseWeight(say) !== null) await page.addWeight(say)
    }
  }
}
