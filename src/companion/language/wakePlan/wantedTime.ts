import { clausesOf } from '../clauses'
import { partsOf } from '../errands/errands'
import { timePhrasesOf } from '../times/joinTimeWords'
import { type ClockTime, clockTime } from '../times/timeAgrees'

/**
 * The time that the user wants for the bedtime reminder (`bed`) or the wake alarm, to compare it with the one that was
 * ordered. What the words leave open stays open: 七点 agrees with both 07:00 and 19:00. null also for words that these
 * rules can't account for: the server may have understood them.
 */
export function wantedTime(text: string, bed: boolean): ClockTime | null {
  const errands = partsOf(text).map(({ errand }) => errand)
  const plan = errands.flatMap((errand) => (errand?.kind === 'alarm' && !errand.plan.off ? errand.plan : []))[0]
  // 七点叫我，提前十分钟
  if (!plan || errands.includes(null)) return null
  // The server may have understood 十点叫我 as the bedtime. 明早七点叫我，睡觉提醒也打开 names none.
  const isOpen = !text.includes('睡') && clausesOf(text).length === 1
  const { hour, minute } = (bed ? plan.bed : plan) ?? (isOpen ? plan : { hour: null, minute: null })
  if (hour === null || minute === null) return null

  const said = timePhrasesOf(text, new Date()).find(({ clock }) => clock && clock.hour % 12 === hour % 12)
  const time = clockTime({ hour, minute }, hour < 6 ? (said?.period ?? '') : text)
  return time.pm || said?.clock?.hour === hour ? time : { ...time, h: hour % 12 }
}
