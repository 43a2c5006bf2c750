import {
  type AlarmKind,
  applyAlarm,
  loadAlarm,
  lossBeside,
  peekAlarm,
  SPOKEN_ALARMS,
} from '@/companion/alarms/alarmPlan/alarmPlan'
import { quietNudges } from '@/companion/alarms/stories'
import { clearQuiet, getActivityPref, quietForDays } from '@/companion/mascot/activity'
import { DND_DAYS } from '@/companion/mascot/mascotRules'
import { createChain } from '@/lib/chain'
import type { Someone } from '@/services/account/identity'
import { withProfile } from './rules/edits'
import type { DndRecord, SlimProfile } from './rules/record'
import { isMinor } from './rules/refusal'
import { HOUR_MS } from './rules/units'
import { getSlimRemind, restSlimRemind, setSlimRemind } from './slimRemind'
import { editSlim, loadSlim } from './slimStore/slimStore'

// The companion stops reaching out by itself: no nudges, no coaching, no bedtime. The wake alarm is the user's own
// and stays. Each of the three is switched whatever became of the others.

export const DND_SCOPE = [
  '不冒泡/不自言自语/不本地通知',
  '不催陪练（早上称体重提醒关）',
  '睡前念信提醒停（主人定的叫醒不动）',
] as const
export const RESUME_PHRASES = ['我回来了', '我准备好了', '可以找我了'] as const
export const DND_CHECKIN_LINE = '主人，一阵子没打扰你啦。我还在，不催不冒泡；想聊了说一句「我回来了」。'

/** It lasts until the user comes back, however many days were asked for. */
const QUIET_DAYS = 3650
const TEXTS = { scope: DND_SCOPE, resume: RESUME_PHRASES }

// Callers don't wait, so a quick "I am back" must queue up: too early, it would find nothing to restore.
const inTurn = createChain()

/** False when the step fails, or says that it did. */
async function took(step: () => unknown): Promise<boolean> {
  try {
    return (await step()) !== false
  } catch {
    return false
  }
}

/** Each flag tells whether that area took effect. */
export interface DndResult extends Readonly<typeof TEXTS> {
  quiet: boolean
  coaching: boolean
  bedtime: boolean
  prev: DndRecord['prev']
  /** It was on already. */
  repeated: boolean
  /** Tells of the wake call where it went off as well: both alarms are placed anew, and the phone may allow none. */
  loss: string
}

/**
 * Never rejects. Asked again meanwhile, it still remembers what was on before the first time, and stops what was switched
 * on since.
 */
export const doNotDisturb = (user: Someone, days = DND_DAYS): Promise<DndResult> =>
  inTurn(async () => {
    const base = await loadSlim(user)
    const earlier = base.profile.dnd?.prev ? base.profile.dnd : null
    const prev = earlier?.prev ?? { paused: Boolean(base.profile.paused) }
    const dnd = { since: earlier?.since ?? Date.now(), days, prev, repeated: earlier ? (earlier.repeated ?? 0) + 1 : 0 }

    const quiet = await took(() => {
      quietForDays(QUIET_DAYS)
      quietNudges().catch(() => {})
    })
    const coaching = await took(async () => {
      await restSlimRemind()
      // Based on the record that `dnd` was made of: if that was unreadable, the save fails and an earlier `dnd` stays.
      await editSlim(user, base, (record) => withProfile(record, { paused: true, dnd }))
    })
    const before = await loadAlarm()
    const plan = before.bedOn ? await applyAlarm({ bedOn: false, bedRests: true }) : before
    const bedtime = !plan.bedOn
    const loss = lossBeside(['bed'], plan)
    return { quiet, coaching, bedtime, prev, repeated: earlier !== null, loss, ...TEXTS }
  })

export interface ResumeResult {
  quiet: boolean
  coaching: boolean
  /** null: there was nothing to restore. */
  slimRemind: boolean | null
  bedtime: boolean | null
  /** What could not be restored, in the user's words. */
  missing: string[]
}

/** Someone who turned out to be a minor meanwhile stays paused. */
const pausedAfter = (profile: SlimProfile) => isMinor(profile) || (profile.dnd?.prev?.paused ?? profile.paused)

/** What the user must hear behind the greeting, or "". */
export const unrestoredLine = ({ missing }: ResumeResult): string =>
  missing.length > 0 ? `不过${missing.join('、')}没能重新排上，现在关着。去设置里打开通知，再跟我说一声。` : ''

/** Gives the alarms that are off in spite of it: without the permission to notify, that is the wake call, too. */
async function restoreBedtime(): Promise<AlarmKind[]> {
  const { bedOn, lost = [] } = await applyAlarm({ bedOn: true })
  return bedOn || lost.includes('bed') ? lost : ['bed']
}

/** Never rejects. The weigh-in reminder comes back at its usual time. */
export const resumeFromDnd = (user: Someone): Promise<ResumeResult> =>
  inTurn(async () => {
    const quiet = await took(clearQuiet)
    const base = await loadSlim(user)
    const { dnd } = base.profile
    const fields = { paused: pausedAfter(base.profile), dnd: null }
    const coaching = dnd
      ? await took(() => editSlim(user, base, (record) => withProfile(record, fields)))
      : !base.readFailed
    const reminded = (await getSlimRemind())?.rests || dnd?.prev?.slimRemind
    const remindsAgain = reminded && !isMinor(base.profile)
    const slimRemind = remindsAgain ? typeof (await setSlimRemind(true)) === 'string' : null
    const hadBedtime = (await peekAlarm()).bedRests || dnd?.prev?.bedOn
    const off = hadBedtime ? await restoreBedtime() : null
    const bedtime = off && !off.includes('bed')
    const missing = [
      ...(slimRemind === false ? ['早上称体重提醒'] : []),
      ...(off ?? []).map((kind) => SPOKEN_ALARMS[kind].name),
    ]
    return { quiet, coaching, slimRemind, bedtime, missing }
  })

export const dndActive = (): boolean => getActivityPref().dndUntil > Date.now()

/** The days that were asked for have passed. */
export const dndCheckinDue = (record: Partial<DndRecord> | null | undefined, now = Date.now()): boolean =>
  Boolean(record?.since && now - record.since >= (record.days || DND_DAYS) * 24 * HOUR_MS)

export async function dndState(user: Someone) {
  const { dnd } = (await loadSlim(user)).profile
  return { on: dndActive(), ...(dnd && { ...dnd, checkinDue: dndCheckinDue(dnd) }), ...TEXTS }
}
