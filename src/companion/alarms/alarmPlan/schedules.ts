import { withCall } from '@/companion/mascot/callForm'
import { ALARM_CHANNEL, KIND_BED, KIND_WAKE } from '@/constants/notificationKinds'
import type { ScheduledNotification } from '@/platform/contract'
import { WAKE_CATEGORY } from '@/services/nativeBridge/nativeBridge'
import { clockOf, kindOf, listScheduled, remindersOf } from '@/services/reminders/byKind'
import type { Alarm, AlarmKind } from './plan'
import { hooks } from './state'

// What the alarms are on the phone's side: their words, and how they are placed and found again.

const WAKE_TEXTS = [
  '主人，起床啦！早饭别空着肚子。',
  '主人早！太阳出来了，豆卷等你半天了。起来喝口热的再走。',
  '主人，该起了。今天也要好好吃早饭哦。',
]

const BED_TEXTS = [
  '主人，到点啦，放下手机睡吧，明天我还在。',
  '主人定的睡觉时间到了。今天辛苦了，豆卷也困了，睡吧。',
  '主人该睡了。草原夜风都轻了，晚安。',
]

export const bedtimes = remindersOf(KIND_BED, ALARM_CHANNEL)
const wakeCalls = remindersOf(KIND_WAKE, ALARM_CHANNEL)

const pick = (texts: string[]) => withCall(texts[new Date().getDate() % texts.length] ?? '')

type Clock = { hour: number; minute: number }

const dailyTrigger = ({ hour, minute }: Clock) => ({ type: 'daily', hour, minute }) as const

async function scheduleWake(clock: Clock): Promise<string> {
  const plain = { title: '豆卷叫你起床', body: pick(WAKE_TEXTS), categoryId: WAKE_CATEGORY }
  try {
    const decorated = await hooks.decorateWake?.(plain)
    if (decorated) return await wakeCalls.schedule(decorated, dailyTrigger(clock))
  } catch {
    // A plain wake call is better than none.
  }
  return wakeCalls.schedule(plain, dailyTrigger(clock))
}

const scheduleBed = (clock: Clock) => bedtimes.schedule({ title: '豆卷', body: pick(BED_TEXTS) }, dailyTrigger(clock))

/** The new id, or "" when the phone refuses. */
export const scheduleDaily = (kind: AlarmKind, clock: Clock): Promise<string> =>
  (kind === 'wake' ? scheduleWake(clock) : scheduleBed(clock)).catch(() => '')

/** The daily schedules of each kind, and the one-shots, in the phone's order. */
export type OwnSchedules = Record<AlarmKind | 'once', ScheduledNotification[]>

/** null when the phone won't tell. */
export async function listOwn(): Promise<OwnSchedules | null> {
  const all = await listScheduled()
  if (!all) return null
  const own: OwnSchedules = { bed: [], wake: [], once: [] }
  for (const one of all) {
    const kind = kindOf(one) === KIND_WAKE ? 'wake' : kindOf(one) === KIND_BED ? 'bed' : null
    if (kind) own[one.content.data?.once === true ? 'once' : kind].push(one)
  }
  return own
}

export const idsOf = (schedules: ScheduledNotification[]): string[] => schedules.map(({ id }) => id)

/** The alarm as it would be if this schedule were its own. */
export const adopt = (alarm: Alarm, schedule: ScheduledNotification): Alarm => ({
  ...alarm,
  ...clockOf(schedule),
  on: true,
  id: schedule.id,
})
