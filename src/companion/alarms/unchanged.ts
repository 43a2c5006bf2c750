import { clausesOf } from '@/companion/language/clauses'
import { isOrderTalk, ordersDishes } from '@/companion/language/orderTalk'
import { speaksOfAlarm } from '@/companion/language/wakePlan/wakePlan'
import { ALARM_CHANNEL } from '@/constants/notificationKinds'
import { fmtClock } from '@/lib/clock'
import { silencedLine } from '@/services/reminders/byKind'
import { hasError, loadAlarm } from './alarmPlan/alarmPlan'

// What is said where an alarm stays as it is, though the user spoke of switching it off or moving it.

/** Names the alarms as they are: whoever relies on one must know when it rings. */
export async function unchangedLine(): Promise<string> {
  const plan = await loadAlarm()
  if (hasError(plan, 'read')) return '闹钟没动。'
  const { wakeOn, wakeHour, wakeMinute, bedOn, bedHour, bedMinute } = plan
  const times = [
    wakeOn && `${fmtClock(wakeHour, wakeMinute)}叫你`,
    bedOn && `${fmtClock(bedHour, bedMinute)}提醒你睡觉`,
  ].filter(Boolean)
  if (!times.length) return '闹钟没动，现在一个也没定。'
  return `闹钟没动，还是每天${times.join('，')}。${await silencedLine(ALARM_CHANNEL)}`
}

/** For words that nobody could be asked about. null: they are of no alarm, or also order something. */
export function unchangedBy(said: string): Promise<string> | null {
  const orders = isOrderTalk(said) || clausesOf(said).some(ordersDishes)
  return speaksOfAlarm(said) && !orders ? unchangedLine() : null
}
