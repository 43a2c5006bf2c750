import {
  type AlarmResult,
  applyAlarm,
  fmt,
  hasError,
  lossBeside,
  notSetLine,
  ofTime,
  oldOne,
  type PlannedAlarm,
  peekAlarm,
  SPOKEN_ALARMS,
  sweepStrayPlans,
  verifyAlarmPlans,
  wasPlaced,
} from '@/companion/alarms/alarmPlan/alarmPlan'
import { changeAlarms } from '@/companion/alarms/messageNumbers'
import { toneFromArgs, toneLoss } from '@/companion/alarms/morning'
import { saveWakeTone } from '@/companion/alarms/wakeTone'
import { type ClockTime, timeAgrees } from '@/companion/language/times/timeAgrees'
import { namesOtherAlarm } from '@/companion/language/wakePlan/otherAlarm'
import { askBeforeMoving } from '@/companion/language/wakePlan/wakePlan'
import { wantedTime } from '@/companion/language/wakePlan/wantedTime'
import type { Fields } from '@/lib/shape'
import { contradict, type ExecItem, failure, firstText, remark, type Tool, type ToolRun } from '../toolRun'

// Whoever is told that the alarm is set goes to sleep on that word. So the alarm service's word is not
// enough: it counts as set only when the phone's own list shows it, at the time that was asked for.

type Kind = 'wake' | 'bed'
type Clock = { hour: number; minute: number }

const ORDER_CONTRADICTS = '这张单子前后写的不是同一件（要的和回来的对不上），闹钟这边我没动；你再说一次要哪个、几点。'
const TIME_NOT_HEARD = '没听清几点，再说一遍时间？'

const NOT_LISTED = {
  wake: '叫醒没定上——系统里没读到这条计划，我这会儿叫不了你。先用手机自带的闹钟，过会儿再跟我说一次。',
  bed: '睡前提醒没定上——系统里没读到这条计划。先用手机自带的闹钟，过会儿再跟我说一次。',
}

function clockIn(value: unknown): Clock | null {
  const [hour = Number.NaN, minute = Number.NaN] =
    /^(\d\d?):(\d\d?)(?::|$)/.exec(firstText(value))?.slice(1).map(Number) ?? []
  return hour <= 23 && minute <= 59 ? { hour, minute } : null
}

/** 7:00 and 07:00 are the same time. */
function written(value: unknown): string {
  const clock = clockIn(value)
  return clock ? fmt(clock.hour, clock.minute) : firstText(value)
}

function mismatchLine({ h, mi, pm, am }: ClockTime, time: string): string {
  const said = `${pm ? '晚上' : am ? '早上' : ''}${h}点${mi ? `${mi}分` : ''}`
  return `你说的是${said}，单子上写的是 ${time}，对不上，我没定。再说一遍几点？`
}

/** Why it was not set, and what will ring all the same. */
async function refusalLine(kind: Kind, applied: AlarmResult): Promise<string> {
  const plans = (await verifyAlarmPlans()).plans?.[kind] ?? []
  const stuck = plans.length > 0 && hasError(applied, 'save') && hasError(applied, 'cancel')
  if (!stuck) return notSetLine(kind, applied, plans)
  await sweepStrayPlans()
  const { name, thing } = SPOKEN_ALARMS[kind]
  return `${name}没存住也没撤掉，手机里那个${ofTime(oldOne(plans))}${thing}还会响。等会儿再跟我说一次，我重新定。`
}

/** What speaks against the phone's list holding the schedule `id` at `time`, or null. */
function doubtLine(kind: Kind, plans: PlannedAlarm[], id: string, time: string): string | null {
  const { name } = SPOKEN_ALARMS[kind]
  if (!plans.length) return NOT_LISTED[kind]
  const listed = plans.find((plan) => !plan.stray && plan.id === id)
  if (listed?.hour === undefined) {
    return `${name}排进手机了，可系统没让我核对钟点，我不敢说是 ${time}；到点要是没响或时间不对，跟我说一声。`
  }
  const listedTime = fmt(listed.hour, listed.minute ?? 0)
  if (listedTime === time) return null
  return `系统里这条${name}的钟点是 ${listedTime}，不是你要的 ${time}，没对上；再跟我说一次，我重新定。`
}

async function wakeReceipt(time: string, args: Fields, text: string): Promise<ExecItem[]> {
  const wished = toneFromArgs(args, text)
  if (!wished || (await saveWakeTone(wished))) return [{ receipt: { kind: 'wake', time } }]
  return [
    { receipt: { kind: 'wake', time, tone: 'unsaved' } },
    remark(`${time}的叫醒定好了；不过${toneLoss(wished)}。再说一次我重试。`),
  ]
}

export const setAlarm: Tool = async (args, result, run) => {
  if (contradict(args.kind, result.kind) || contradict(written(args.time), written(result.time))) {
    return failure(ORDER_CONTRADICTS)
  }
  const clock = clockIn(firstText(args.time, result.time))
  if (!clock) return failure(TIME_NOT_HEARD)
  const { hour, minute } = clock
  const time = fmt(hour, minute)
  const kind = firstText(args.kind, result.kind) === 'bed' ? 'bed' : 'wake'
  if (args.time_verified !== true) {
    const wanted = wantedTime(run.text, kind === 'bed')
    if (wanted && !timeAgrees(wanted, hour, minute)) return failure(mismatchLine(wanted, time))
    // 十点提醒我睡觉 moves no wake call to ten, and neither does 定个十点吃药的闹钟. 温柔的闹钟，七点二十 plainly asks for it.
    const bedtime = !wanted && kind === 'wake' && wantedTime(run.text, true)
    const isMoved = kind === 'wake' && !wanted && namesOtherAlarm(run.text) && (await peekAlarm()).wakeOn
    if (isMoved || (bedtime && timeAgrees(bedtime, hour, minute))) return failure(ORDER_CONTRADICTS)
  }
  return (await changeAlarms(run.number, [kind], () => place(kind, clock, args, run))) ?? [{ refusal: 'overtaken' }]
}

async function place(
  kind: Kind,
  { hour, minute }: Clock,
  args: Fields,
  { text, number }: ToolRun,
): Promise<ExecItem[]> {
  const time = fmt(hour, minute)
  const old = await peekAlarm()
  const was = kind === 'wake' && old.wakeOn ? { hour: old.wakeHour, minute: old.wakeMinute } : { hour, minute }
  const question = askBeforeMoving(was, { hour, minute })
  if (question) return failure(question)
  const applied = await applyAlarm(
    kind === 'bed'
      ? { bedOn: true, bedHour: hour, bedMinute: minute }
      : { wakeOn: true, wakeHour: hour, wakeMinute: minute },
    number,
  )
  if (!wasPlaced(kind, applied)) return failure(await refusalLine(kind, applied))

  const plans = (await verifyAlarmPlans()).plans?.[kind] ?? []
  const doubt = doubtLine(kind, plans, applied[`${kind}Id`], time)
  if (doubt) return failure(doubt)

  const loss = lossBeside([kind], applied)
  const stray = plans.find((plan) => plan.stray)
  if (stray && (await sweepStrayPlans()).left !== 0) {
    return [
      remark(
        `${SPOKEN_ALARMS[kind].name}定上了，不过系统里还留着一条${ofTime(stray)}旧的没撤掉，它也可能响；我过会儿再撤。${loss}`,
      ),
    ]
  }
  const items = kind === 'wake' ? await wakeReceipt(time, args, text) : [{ receipt: { kind, time } }]
  // Who has another alarm added must know that there is one call a day.
  const before = fmt(was.hour, was.minute)
  if (before !== time) items.push(remark(`原来每天 ${before} 的换掉了。`))
  return loss ? [...items, remark(`${SPOKEN_ALARMS[kind].name}定上了。${loss}`)] : items
}
