import type { SkillStep } from '@/api/skills'
import {
  applyAlarm,
  fmt,
  lossBeside,
  notSetLine,
  ofTime,
  sweepStrayPlans,
  verifyAlarmPlans,
  wasPlaced,
} from '@/companion/alarms/alarmPlan/alarmPlan'
import { changeAlarms } from '@/companion/alarms/messageNumbers'
import { fetchWeather, weatherLine } from '@/companion/alarms/weather'
import { addNote, NoteSaveFailed } from '@/companion/butler/butlerBook'
import { dayAt } from '@/companion/language/times/moment'
import { fmtWhen } from '@/companion/language/times/when'
import { getActivityPref, petText } from '@/companion/mascot/activity'
import type { Identity } from '@/services/account/identity'
import { clockAt, isPage, type SkillPage, type Step, type StepKind, stepsOf } from './recipe'

export interface SkillRunContext {
  /** Whose notes the steps write. */
  identity: Identity
  /** That of the words that started it. */
  number: number
  /** Someone else may have signed in. */
  stale(): boolean
  /** Settles when the line has been spoken, or at once when the screen can no longer speak. */
  say(text: string): Promise<unknown>
  navigate(route: SkillPage, params?: { bedtime: number }): void
}

/** What a step ends in: a line as it is to be spoken, a page to leave for, or nothing. */
type Outcome = { line: string } | { route: SkillPage; params?: { bedtime: number } } | null

const MINUTE_MS = 60_000
const STEP_FAILED = '这一步没办成，等会儿再试一次。'

const saying = (line: string): Outcome => ({ line: petText(line) })

/** A step that lacks what it needs fails before it has touched anything. */
function needed<T>(value: T | null | undefined): T {
  if (value === null || value === undefined) throw new Error('skill_step_incomplete')
  return value
}

/** null when the step names no time. Throws for one that is no time ahead. */
export function remindAt({ at, in_minutes }: Pick<SkillStep, 'at' | 'in_minutes'>, now = new Date()): Date | null {
  if (in_minutes) return new Date(now.getTime() + needed(in_minutes > 0 ? in_minutes : null) * MINUTE_MS)
  if (!at) return null
  const written = /^(\d\d?):(\d\d?)(?::|$)/.exec(at.trim())
  const { hour, minute } = needed(written && clockAt(Number(written[1]), Number(written[2])))
  const today = dayAt(now, 0, hour, minute)
  return today > now ? today : dayAt(now, 1, hour, minute)
}

/** For a note that was not kept while its reminder stays with the phone. */
export const strayReminderLine = (title: string, at: string): string =>
  `「${title}」没记进本子，可是${fmtWhen(at)}那条提醒已经排在系统里撤不掉了，到点可能还会响。`

async function takeNote({ identity, number }: SkillRunContext, title: string, at: Date | null): Promise<string> {
  try {
    const { reminded, reason } = await addNote(identity, { title, at }, number)
    return (reminded ? `好，${fmtWhen(at)}提醒主人${title}。` : `记下了：${title}。`) + reason
  } catch (error) {
    if (!(error instanceof NoteSaveFailed)) throw error
    return error.residualAt
      ? strayReminderLine(title, error.residualAt)
      : `「${title}」没记上，手机里存不进去，等会儿再跟我说一次。`
  }
}

async function tellWeather({ day }: Step): Promise<Outcome> {
  const { city } = getActivityPref()
  if (!city) return saying('主人还没告诉我在哪个城市，去豆卷管家里说一声，我就能看天气了。')
  const line = weatherLine(await fetchWeather(city), day === 'tomorrow' ? 'tomorrow' : 'today')
  return line ? { line } : saying('天气没查到，主人出门自己看一眼天哦。')
}

/** The user relies on this answer and sleeps: it needs both the plan and the phone's list, at the time asked for. */
async function setWake({ hour, minute }: { hour: number; minute: number }, number: number): Promise<Outcome> {
  const plan = await applyAlarm({ wakeOn: true, wakeHour: hour, wakeMinute: minute }, number)
  const plans = (await verifyAlarmPlans()).plans?.wake ?? []
  // Where the phone refuses, the old time stays, and a stray in the new one's place is no proof.
  const asAsked = plan.wakeHour === hour && plan.wakeMinute === minute
  const listed = plans.some(({ id }) => id === plan.wakeId)
  if (!wasPlaced('wake', plan) || !asAsked || !listed) return saying(notSetLine('wake', plan, plans))
  const old = plans.find(({ stray }) => stray)
  const isLeft = old && (await sweepStrayPlans()).left !== 0
  const left = isLeft ? `不过系统里还留着一条${ofTime(old)}旧的没撤掉，它也可能响。` : ''
  return saying(`明早${fmt(hour, minute)}豆卷叫主人起床。${left}${lossBeside(['wake'], plan)}`)
}

const STEPS: Record<StepKind, (step: Step, context: SkillRunContext) => Outcome | Promise<Outcome>> = {
  say: ({ text }) => saying(needed(text)),
  weather: tellWeather,
  remind: async (step, context) => saying(await takeNote(context, needed(step.title), remindAt(step))),
  memo: async ({ title }, context) => saying(await takeNote(context, needed(title), null)),
  set_wake({ hour, minute }, { number }) {
    const clock = needed(clockAt(hour, minute))
    return changeAlarms(number, ['wake'], () => setWake(clock, number))
  },
  voice_order: () => saying('主人想吃点啥？跟我说。'),
  read_article: () => ({ route: 'WritingHome', params: { bedtime: Date.now() } }),
  open_page: ({ page }) => (isPage(page) ? { route: page } : null),
}

/** One step after another, each line spoken to its end. A step that fails says so, and the next one runs. */
export async function runSkill(skill: { recipe?: unknown }, context: SkillRunContext): Promise<{ left: boolean }> {
  for (const step of stepsOf(skill.recipe)) {
    if (context.stale()) break
    try {
      const outcome = await STEPS[step.do](step, context)
      if (outcome && 'route' in outcome) {
        context.navigate(outcome.route, outcome.params)
        return { left: true }
      }
      if (outcome) await context.say(outcome.line)
    } catch {
      try {
        await context.say(petText(STEP_FAILED))
      } catch {
        // Without a voice the other steps still do their work.
      }
    }
  }
  return { left: false }
}
