import { clockOf, withdrawAll } from '@/services/reminders/byKind'
import { reconcileLoad } from './load'
import { ALARM_KINDS, type AlarmKind, type AlarmPlan, alarmOf } from './plan'
import { idsOf, listOwn, type OwnSchedules } from './schedules'
import { inTurn, readPlan } from './state'

/**
 * "ok": on, and its schedule is the only one. "stray": there are others, beside it or in its place.
 * "none": on, but nothing is scheduled. "off": off, and nothing is scheduled.
 */
export type AlarmVerdict = 'ok' | 'stray' | 'none' | 'off' | 'unknown'

/** A daily schedule as the phone holds it. */
export interface PlannedAlarm {
  id: string
  hour?: number
  minute?: number
  stray: boolean
}

export interface AlarmCheck {
  /** Both the plan and the phone's list could be read. */
  known: boolean
  wake: AlarmVerdict
  bed: AlarmVerdict
  strays: string[]
  stored: AlarmPlan
  plans?: Record<AlarmKind, PlannedAlarm[]>
}

function checkKind(plan: AlarmPlan, own: OwnSchedules, kind: AlarmKind): [AlarmVerdict, PlannedAlarm[]] {
  const { on, id } = alarmOf(plan, kind)
  const plans = own[kind].map((one) => ({ id: one.id, ...clockOf(one), stray: !on || one.id !== id }))
  if (plans.length === 0) return [on ? 'none' : 'off', plans]
  return [plans.some(({ stray }) => stray) ? 'stray' : 'ok', plans]
}

/** What the phone will really ring, against the plan. Changes nothing. */
export async function verifyAlarmPlans(): Promise<AlarmCheck> {
  const { plan: stored, failed } = await readPlan()
  const own = failed ? null : await listOwn()
  if (!own) return { known: false, wake: 'unknown', bed: 'unknown', strays: [], stored }
  const [wake, wakePlans] = checkKind(stored, own, 'wake')
  const [bed, bedPlans] = checkKind(stored, own, 'bed')
  const strays = [...wakePlans, ...bedPlans].filter(({ stray }) => stray).map(({ id }) => id)
  return { known: true, wake, bed, strays, stored, plans: { wake: wakePlans, bed: bedPlans } }
}

/**
 * Cancels the strays; `left` counts those that resisted. It takes its turn: in the middle of an apply
 * the new alarm is scheduled but not yet stored, and would look like a stray.
 */
export const sweepStrayPlans = (): Promise<{ known: true; left: number } | { known: false; left: null }> =>
  inTurn(async () => {
    const { known, strays } = await verifyAlarmPlans()
    return known ? { known, left: (await withdrawAll(strays)).length } : { known, left: null }
  })

/** Our daily schedules that the plan doesn't name. Where the phone doesn't list the plan's own, one of them may stand for it. */
export const leftoversIn = (own: OwnSchedules, plan: AlarmPlan): string[] =>
  ALARM_KINDS.flatMap((kind) => {
    const { on, id } = alarmOf(plan, kind)
    const ids = idsOf(own[kind])
    return on && !ids.includes(id) ? [] : ids.filter((other) => !on || other !== id)
  })

/**
 * For the start: an app that was killed in the middle of a change has left the old alarm beside the new one. Where the
 * plan is lost, what the phone still holds becomes the plan: the next change would cancel it.
 */
export const dropLeftovers = (): Promise<void> =>
  inTurn(async () => {
    const { plan, failed, absent } = await readPlan()
    if (absent) return void (await reconcileLoad())
    const own = failed ? null : await listOwn()
    if (own) await withdrawAll(leftoversIn(own, plan))
  })
