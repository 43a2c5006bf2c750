import { fmt, peekAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { unchangedLine } from '@/companion/alarms/unchanged'
import type { WakeOff } from '@/companion/language/errands/errands'
import { dayAt } from '@/companion/language/times/moment'
import { namedTime } from '@/companion/language/times/namedTime'
import { fmtWhen } from '@/companion/language/times/when'
import type { Identity } from '@/services/account/identity'
import { type ButlerNote, isAskedBy, isNewer, peekButler, removeNote } from '../butlerBook'

// 闹钟 is the daily call, and as well a single one that is still ahead, as 半小时后叫我 asks for it. That one is an entry of
// the book. Only the phone knows when its entries ring, so only here can be told which alarm is to go.

/** What a single call is titled. */
const CALL = '起来'
const OF_DAILY_CALL = /每|平时|起床/
const ALL = /(?:都|全部?|所有)(?:的?闹[钟铃]|[给帮替]?我?(?:[关停删撤]|取消|不[要用]|别))/

interface Meant {
  entries: ButlerNote[]
  /** The time of the daily call, where the words may mean that. */
  daily: string | null
  /** The words name an alarm that there isn't, as 六点的闹钟: the daily call is to stay. */
  isNone?: boolean
}

/** `number` is that of the words. */
export async function alarmsMeant(text: string, off: WakeOff, identity: Identity, number: number): Promise<Meant> {
  const now = new Date()
  const { wakeOn, wakeHour, wakeMinute } = await peekAlarm()
  const { at, wakeKeep } = off
  const { mayBe } = namedTime(text, now)
  const ringsOn = (days: number) => dayAt(now, days, wakeHour, wakeMinute)
  const isDaily = mayBe(ringsOn(0)) || mayBe(ringsOn(1)) || (at?.hour === wakeHour && at.minute === wakeMinute)
  const daily = wakeOn && isDaily ? fmt(wakeHour, wakeMinute) : null
  const isNone = wakeOn && !isDaily
  if (wakeKeep) return { entries: [], daily }
  if (OF_DAILY_CALL.test(text)) return { entries: [], daily, isNone }

  const ahead = (await peekButler(identity)).notes.filter((note) => {
    const at = new Date(note.at ?? 0)
    return !note.done && at > now && mayBe(at) && !isNewer(note, number)
  })
  const calls = ahead.filter(({ title }) => title === CALL)
  const newest = calls.filter((note) => isAskedBy(note, number - 1))
  if (newest.length > 0 && !ALL.test(text)) return { entries: newest, daily: null }
  if (calls.length > 0 || (at && daily)) return { entries: calls, daily }
  // 四点的闹钟 is whatever rings at four. Right behind 定个赶飞机的闹钟 a mere 闹钟 may be that one, or the daily call.
  const mayBeNewest = daily && /闹[钟铃]/.test(text) && !ALL.test(text)
  const entries = ahead.filter((note) => at || (mayBeNewest && isAskedBy(note, number - 1)))
  return { entries, daily, isNone: isNone && entries.length === 0 }
}

const timeOf = ({ at, title }: ButlerNote) => `${fmtWhen(at)}${title === CALL ? '' : title}`

/** null: the words surely mean one alarm, or all. */
function questionAbout({ entries, daily }: Meant, text: string): string | null {
  if (entries.length + (daily ? 1 : 0) < 2 || ALL.test(text)) return null
  const times = [...entries.map(timeOf), ...(daily ? [`每天 ${daily}`] : [])]
  const clock = fmtWhen(entries[0]?.at).slice(-5)
  return `会响的有${times.join('、')}，我先都不动。要关哪个，说它的时间或者名字，比如「关掉${clock}的闹钟」。`
}

interface Words {
  text: string
  identity: Identity
  number: number
}

interface Ended {
  told: string
  /** The daily alarms are to go, too. */
  isDaily: boolean
  /** None goes, and `told` says why. */
  isUnclear?: true
}

/** Ends the single calls that the words mean. `wish` is what `part` of them plainly says, if any does. */
export async function endSingleCalls({ text, identity, number }: Words, wish?: WakeOff, part = text): Promise<Ended> {
  const meant = await alarmsMeant(part, wish ?? { off: true }, identity, number)
  const { entries, daily, isNone } = meant
  const why = questionAbout(meant, text) ?? (wish && isNone ? await unchangedLine() : null)
  if (why !== null) return { told: why, isDaily: false, isUnclear: true }
  if (entries.length === 0) return { told: '', isDaily: true }
  for (const { id } of entries) await removeNote(identity, id)
  return { told: `好，${entries.map(timeOf).join('、')} 不叫你了。`, isDaily: daily !== null }
}
