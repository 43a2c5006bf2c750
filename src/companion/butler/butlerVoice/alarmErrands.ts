import {
  ALARM_NAMES,
  type AlarmCheck,
  type AlarmKind,
  type AlarmPatch,
  type AlarmResult,
  applyAlarm,
  hasError,
  loadAlarm,
  lossBeside,
  notSetLine,
  peekAlarm,
  sweepStrayPlans,
  verifyAlarmPlans,
  wasPlaced,
} from '@/companion/alarms/alarmPlan/alarmPlan'
import { changeAlarms } from '@/companion/alarms/messageNumbers'
import { type TonePref, toneLoss } from '@/companion/alarms/morning'
import { saveWakeTone } from '@/companion/alarms/wakeTone'
import type { WakeOff, WakeTimes } from '@/companion/language/errands/errands'
import { STAYS_MOVED, wakeConfirm } from '@/companion/language/wakePlan/wakePlan'
import { WEATHER_OFFER } from '../routeButler'
import { type Answer, troubled } from './answer'
import { endSingleCalls } from './whichAlarm'

// 豆卷 says that an alarm is set, or off, only after the phone's own list has said so.

const NOT_LISTED = '闹钟没定上——系统里没读到这条计划。先用手机自带的闹钟，过会儿再跟我说一次。'

const failureAt = (result: AlarmResult, step: 'save' | 'cancel') =>
  result.errors?.find((error) => error.step === step)?.message

const sweptClean = async () => (await sweepStrayPlans()).left === 0

/** An overtaken change is made together with the newer one. Loading the plan waits for both. */
async function applyAndWait(patch: AlarmPatch, number: number): Promise<AlarmResult> {
  const applied = await applyAlarm(patch, number)
  return applied.errors ? applied : loadAlarm()
}

/** The user has said something newer about it, and has the answer to that. */
const OVERTAKEN: Answer = { line: '' }

/** `number` is that of the words that ask for it, here and below. `tone` is how to wake. */
export async function setAlarm(
  { hour, minute, bed }: WakeTimes,
  number: number,
  tone: TonePref | null = null,
): Promise<Answer> {
  const kinds: AlarmKind[] = !bed ? ['wake'] : hour !== null ? ['wake', 'bed'] : ['bed']
  const answer = await changeAlarms(number, kinds, (open) => {
    const times = { hour: open.includes('wake') ? hour : null, minute, bed: open.includes('bed') ? bed : undefined }
    return place(times, open, number, tone)
  })
  return answer ?? OVERTAKEN
}

async function place(
  { hour, minute, bed }: WakeTimes,
  kinds: AlarmKind[],
  number: number,
  tone: TonePref | null,
): Promise<Answer> {
  const wake = hour !== null
  const patch: AlarmPatch = {
    ...(wake && { wakeOn: true, wakeHour: hour, wakeMinute: minute ?? 0 }),
    ...(bed && { bedOn: true, bedHour: bed.hour, bedMinute: bed.minute }),
  }
  const old = await peekAlarm()
  const plan = await applyAndWait(patch, number)
  // After a failed save the only real alarm may look like a stray, so nothing is swept.
  const unsaved = failureAt(plan, 'save')
  if (unsaved) return troubled(unsaved, 'wake')
  const refused = kinds.find((kind) => !wasPlaced(kind, plan))
  if (refused) {
    const ringing = (await verifyAlarmPlans()).plans?.[refused] ?? []
    if (ringing.length > 0) return troubled(notSetLine(refused, plan, ringing), 'wake')
    return troubled(`手机没让我定闹钟，去设置里打开通知再试试？${lossBeside(kinds, plan)}`, 'wake')
  }
  // What another change has overtaken may have another time, which must not pass for the new one.
  const asAsked = Object.entries(patch).every(([field, value]) => plan[field as keyof AlarmPatch] === value)
  if (!asAsked) return troubled(failureAt(plan, 'cancel') ?? NOT_LISTED, 'wake')

  const { plans, strays } = await verifyAlarmPlans()
  // An alarm that the plan does not name is no proof: the sweep below would cancel it.
  if (!kinds.every((kind) => plans?.[kind].some(({ stray }) => !stray))) return troubled(NOT_LISTED, 'wake')

  const isMoved = wake && old.wakeOn && (old.wakeHour !== plan.wakeHour || old.wakeMinute !== plan.wakeMinute)
  const confirmed = wakeConfirm({ hour, minute, bed }) + (isMoved ? STAYS_MOVED : '')
  const isToneLost = wake && tone && !(await saveWakeTone(tone))
  const loss = lossBeside(kinds, plan) + (isToneLost ? `不过${toneLoss(tone)}。` : '')
  if (loss) return troubled(confirmed + loss)
  if (strays.length > 0 && !(await sweptClean())) {
    return { line: `${confirmed}不过系统里还留着一条旧的没撤掉，它也可能响。`, pending: 'weather_offer' }
  }
  return { line: confirmed + WEATHER_OFFER, pending: 'weather_offer' }
}

/** The alarms that are to stop. */
export const alarmsIn = ({ wakeKeep, bedOff }: WakeOff): AlarmKind[] =>
  wakeKeep ? ['bed'] : bedOff ? ['wake', 'bed'] : ['wake']

const stillRinging = (kind: AlarmKind) =>
  `系统里还留着一条${ALARM_NAMES[kind]}没撤掉，它可能还会响；我过会儿再撤，或者你在手机设置里关一下岚禾的通知。`

/** Nothing goes that wasn't plainly meant: whoever is asleep can't notice what is gone. */
export async function turnAlarmOff(wish: WakeOff, words: Parameters<typeof endSingleCalls>[0]): Promise<Answer> {
  const { told, isDaily, isUnclear } = await endSingleCalls(words, wish)
  if (isUnclear) return troubled(told)
  if (!isDaily) return { line: told }
  const answer = await switchOffOpen(wish, words.number)
  return { ...answer, line: told + answer.line }
}

async function switchOffOpen(wish: WakeOff, number: number): Promise<Answer> {
  const kinds = alarmsIn(wish)
  const switchOpen = (open: AlarmKind[]) =>
    switchOff({ ...wish, bedOff: open.includes('bed'), wakeKeep: !open.includes('wake') }, open, number)
  return (await changeAlarms(number, kinds, switchOpen)) ?? OVERTAKEN
}

async function switchOff(wish: WakeOff, kinds: AlarmKind[], number: number): Promise<Answer> {
  const onIn = (plan: AlarmResult) => kinds.find((kind) => plan[`${kind}On`])
  const ringingIn = (check: AlarmCheck) => kinds.find((kind) => check[kind] === 'ok' || check[kind] === 'stray')

  const stored = await loadAlarm()
  if (!hasError(stored, 'read') && !onIn(stored)) {
    return { line: wish.wakeKeep ? '本来也没定睡觉提醒，叫醒没动。' : '本来也没定叫醒，不叫你、也不提醒。' }
  }
  const plan = await applyAndWait(Object.fromEntries(kinds.map((kind) => [`${kind}On`, false])), number)
  const unsaved = failureAt(plan, 'save')
  if (unsaved) return troubled(unsaved)

  let check = await verifyAlarmPlans()
  if (ringingIn(check) && (await sweptClean())) {
    const again = await verifyAlarmPlans()
    if (again.known) check = again
  }
  const ringing = check.known ? ringingIn(check) : onIn(plan)
  const loss = lossBeside(kinds, plan)
  if (ringing) return troubled(stillRinging(ringing) + loss)
  if (loss) return troubled(`${ALARM_NAMES[wish.wakeKeep ? 'bed' : 'wake']}关了。${loss}`)
  return check.known
    ? { line: wakeConfirm(wish) }
    : troubled('闹钟关了，不过系统没让我核对，要是到点还响，跟我说一声。')
}
