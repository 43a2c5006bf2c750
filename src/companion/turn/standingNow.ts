import { recentActionsFor } from '@/companion/actions/recentActions'
import { type PlannedAlarm, verifyAlarmPlans } from '@/companion/alarms/alarmPlan/alarmPlan'
import { settledButler } from '@/companion/butler/butlerBook'
import { onDay } from '@/companion/coach/rules/units'
import { byDay } from '@/companion/coach/rules/weights'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import type { Standing } from '@/companion/honesty/standing'
import { getActivityPref } from '@/companion/mascot/activity'
import { ALARM_CHANNEL, BUTLER_CHANNEL } from '@/constants/notificationKinds'
import { closedLine } from '@/services/reminders/byKind'
import type { Speaker } from './bodyProfile'

/** What the phone keeps, to prove an answer by. null when it can't be told for sure. */
export async function standingNow({ user, identity }: Speaker): Promise<Standing | null> {
  const [alarms, closedAlarms, closedNotes, book, body] = await Promise.all([
    verifyAlarmPlans(),
    closedLine(ALARM_CHANNEL),
    closedLine(BUTLER_CHANNEL),
    settledButler(identity),
    loadSlim(user),
  ])
  const { plans } = alarms
  if (!plans) return null
  function clockOf(list: PlannedAlarm[]) {
    const { hour = 0, minute = 0 } = list.find(({ stray }) => !stray) ?? list[0] ?? {}
    return list.length ? { hour, minute } : null
  }
  const now = Date.now()
  return {
    wake: clockOf(plans.wake),
    bed: clockOf(plans.bed),
    mayRing: !closedAlarms,
    mayRemind: !closedNotes,
    notes: book.notes.filter(({ done }) => !done),
    people: book.people,
    city: getActivityPref().city ?? '',
    kg: byDay(onDay(body.weights, now)).at(-1)?.v ?? null,
    meals: onDay(body.meals, now).map(({ t }) => new Date(t)),
    trained: onDay(body.workouts, now).length > 0,
    recent: recentActionsFor(identity),
  }
}
