import { ALARM_CHANNEL } from '@/constants/notificationKinds'
import type { PlannedAlarm } from './check'
import { type AlarmKind, type AlarmResult, fmt, hasError, lossBeside } from './plan'

// Whether the phone took an alarm, and what 豆卷 says when it did not.

export const SPOKEN_ALARMS = {
  wake: { name: '叫醒', thing: '闹钟' },
  bed: { name: '睡前提醒', thing: '提醒' },
} as const

const REFUSED: Record<AlarmKind, (cause: string) => string> = {
  wake: (cause) => `叫醒没定上——${cause}，我这会儿叫不了你。先用手机自带的闹钟，或者去设置里打开通知再跟我说一声。`,
  bed: (cause) => `睡前提醒没定上——${cause}。去设置里打开通知，或者先用手机自带的闹钟。`,
}

/** An old schedule that resisted ("cancel") does not by itself keep the new one from ringing. */
export const wasPlaced = (kind: AlarmKind, applied: AlarmResult): boolean =>
  applied[`${kind}On`] &&
  applied[`${kind}Id`] !== '' &&
  !(['permission', 'channel', `schedule_${kind}`, 'save'] as const).some((step) => hasError(applied, step))

/** "07:00的", where the phone tells the time. */
export const ofTime = (plan?: PlannedAlarm): string =>
  plan?.hour === undefined ? '' : `${fmt(plan.hour, plan.minute ?? 0)}的`

export const oldOne = (plans: PlannedAlarm[]) => plans.find(({ stray }) => stray) ?? plans[0]

function causeOf(applied: AlarmResult): string {
  if (hasError(applied, 'permission')) return '手机没给岚禾通知权限'
  return hasError(applied, 'channel') ? `手机里「${ALARM_CHANNEL.name}」的通知没打开` : '手机这会儿没让我排上'
}

/** Why it was not set, and which of the phone's `plans` will ring all the same. */
export function notSetLine(kind: AlarmKind, applied: AlarmResult, plans: PlannedAlarm[]): string {
  const cause = causeOf(applied)
  if (!plans.length) return REFUSED[kind](cause) + lossBeside([kind], applied)
  const { name, thing } = SPOKEN_ALARMS[kind]
  return `新的${name}没定上——${cause}。不过系统里还有一个${ofTime(oldOne(plans))}旧${thing}在，到点它会响。`
}
