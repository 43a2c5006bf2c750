import type { ScheduledNotification } from '@/platform/contract'
import { withdraw } from '@/services/reminders/byKind'
import {
  ALARM_NAMES,
  type Alarm,
  type AlarmError,
  type AlarmResult,
  alarmOf,
  fmt,
  OFF,
  samePlan,
  withAlarm,
} from './plan'
import { adopt, listOwn } from './schedules'
import { inTurn, readPlan, savePlan } from './state'

const UNREAD: AlarmError = { step: 'read', message: '闹钟设置没读出来，请再试一次' }

function ringsAt(schedule: ScheduledNotification, alarm: Alarm): boolean {
  const { hour, minute } = adopt(alarm, schedule)
  return hour === alarm.hour && minute === alarm.minute
}

/** Brings one kind into agreement with the phone. Orphans are schedules that will ring against the user's wish. */
async function reconcile(read: Alarm, schedules: ScheduledNotification[], nothingStored: boolean) {
  const [first] = schedules
  if (!first) return { alarm: read.on ? { ...read, ...OFF } : read, orphans: [] }
  // The app's data was cleared or damaged, and the phone still holds what the user once set.
  const stored = nothingStored ? adopt(read, first) : read

  const own = stored.on
    ? (schedules.find(({ id }) => id === stored.id) ?? schedules.find((one) => ringsAt(one, stored)) ?? first)
    : null
  const orphans: ScheduledNotification[] = []
  for (const one of schedules) {
    if (one === own ? !ringsAt(one, stored) : !(await withdraw(one.id))) orphans.push(one)
  }
  if (own) return { alarm: { ...stored, id: own.id }, orphans }
  // What will ring is shown as on, so that the user can switch it off again.
  return { alarm: orphans.reduce(adopt, stored), orphans }
}

/** To be called in turn. */
export async function reconcileLoad(): Promise<AlarmResult> {
  const { plan: stored, failed, absent } = await readPlan()
  if (failed) return { ...stored, errors: [UNREAD] }
  const own = await listOwn()
  if (!own) return stored

  let plan = stored
  const errors: AlarmError[] = []
  for (const kind of ['wake', 'bed'] as const) {
    const { alarm, orphans } = await reconcile(alarmOf(stored, kind), own[kind], absent)
    plan = withAlarm(plan, kind, alarm)
    for (const { hour, minute } of orphans.map((orphan) => adopt(alarm, orphan))) {
      const message = `系统里有一条没撤掉的${ALARM_NAMES[kind]}（${fmt(hour, minute)}），它会响；再关一次试试`
      errors.push({ step: 'orphan', message })
    }
  }
  // A repair that is not saved is made again at the next load.
  if (!samePlan(plan, stored)) await savePlan(plan)
  return errors.length > 0 ? { ...plan, errors } : plan
}

/** The plan, after bringing it and the phone's schedules back into agreement. */
export const loadAlarm = (): Promise<AlarmResult> => inTurn(reconcileLoad)
