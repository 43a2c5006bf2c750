import {
  ALARM_NAMES,
  type AlarmKind,
  applyAlarm,
  hasError,
  lossBeside,
  sweepStrayPlans,
  verifyAlarmPlans,
} from '@/companion/alarms/alarmPlan/alarmPlan'
import { changeAlarms } from '@/companion/alarms/messageNumbers'
import { lastWakeToneClear } from '@/companion/alarms/wakeTone'
import { alarmsIn } from '@/companion/butler/butlerVoice/alarmErrands'
import { endSingleCalls } from '@/companion/butler/butlerVoice/whichAlarm'
import { clausesOf } from '@/companion/language/clauses'
import { partsOf } from '@/companion/language/errands/errands'
import { signsOf } from '@/companion/language/errands/signs'
import { withoutSpans } from '@/companion/language/times/findTimeWords'
import { namesOtherAlarm } from '@/companion/language/wakePlan/otherAlarm'
import { contradict, type ExecItem, failure, firstText, remark, type Tool } from '../toolRun'

const LINES = {
  orderContradicts: '这张单子前后写的不是同一件（要撤的和回来的对不上），闹钟这边我什么都没动。',
  saidBed: '你说的是取消睡前提醒，单子上却是关叫醒，对不上——闹钟这边我什么都没动。',
  saidWake: '你说的是取消叫醒，单子上却是关睡前提醒，对不上——闹钟这边我什么都没动。',
  notCancelled: '闹钟没撤掉，手机这会儿不让撤，过会儿再跟我说一次。',
  notChecked: '闹钟撤了，不过系统没让我核对，要是到点还响，跟我说一声。',
  strayLeft: '系统里还留着一条旧闹钟没撤掉，它可能还会响；我过会儿再撤，或者你在手机设置里关一下岚禾的通知。',
  toneLeft: '叫醒撤掉了；旧的轻声叫法这次没清掉，不过以后新定的叫醒不会沿用它。',
}

const SWITCHES_OFF = /[关停撤删免]|取消|去掉|不[用要响]|别|算了/
const KEEPS = /留|照[常旧]|不动|(?:别|不[用要])(?:再|给我|把)?(?:[关停撤删动]|取消)/

/** 睡前那个提醒关掉吧: the alarm that is switched off in words without a plain form. What is told beside it doesn't count. */
const kindsIn = (text: string): AlarmKind[] =>
  clausesOf(text).flatMap((clause) => {
    if (!SWITCHES_OFF.test(clause) || KEEPS.test(clause)) return []
    const reasons = signsOf(clause, new Date()).filter(({ sign }) => sign === '因')
    const words = withoutSpans(clause, reasons)
    if (/睡|上床|躺下/.test(words)) return /叫[我醒]|起床/.test(words) ? ['wake', 'bed'] : ['bed']
    return /闹[钟铃]|[叫喊][我醒]|起床/.test(words) ? ['wake'] : []
  })

/** Which of the two the user surely spoke of; null for both or none. */
function kindSaid(text: string): AlarmKind | null {
  const kinds = partsOf(text).flatMap(({ text, errand }) => {
    if (errand) return errand.kind === 'alarm' && errand.plan.off ? alarmsIn(errand.plan) : []
    return kindsIn(text)
  })
  const [kind] = kinds
  return kind && kinds.every((one) => one === kind) ? kind : null
}

export const cancelAlarm: Tool = async (args, result, { text, number, identity }) => {
  if (contradict(args.kind, result.kind)) return failure(LINES.orderContradicts)
  const asked = firstText(args.kind, result.kind)
  const kind = asked === 'wake' || asked === 'bed' ? asked : 'all'
  if (kind !== 'bed' && namesOtherAlarm(text)) return failure(LINES.orderContradicts)
  const said = kindSaid(text)
  if (said === 'bed' && kind !== 'bed') return failure(LINES.saidBed)
  // 把闹钟关了 may mean both.
  if (said === 'wake' && kind === 'bed') return failure(LINES.saidWake)

  // The server doesn't know when the phone's alarms ring, nor of a single call that is still ahead.
  const asks = offIn(text)
  const words = { text, identity, number }
  const ended = text && kind !== 'bed' ? await endSingleCalls(words, asks?.off, asks?.text) : null
  if (ended?.isUnclear) return failure(ended.told)
  if (ended && !ended.isDaily) return [{ receipt: { kind } }, remark(ended.told)]

  const kinds: AlarmKind[] = kind === 'all' ? ['wake', 'bed'] : [kind]
  const items = await changeAlarms(number, kinds, async (open) => {
    const [only] = open
    if (open.length === kinds.length || !only) return switchOff(kind, number)
    // 都关掉了 would be said of the newer alarm too.
    const done = await switchOff(only, number)
    const told = done.filter((item) => 'line' in item)
    return [{ refusal: 'overtaken' as const }, ...(told.length ? told : [remark(`${ALARM_NAMES[only]}关了。`)])]
  })
  return items ?? [{ refusal: 'overtaken' }]
}

async function switchOff(kind: AlarmKind | 'all', number: number): Promise<ExecItem[]> {
  const [wake, bed] = [kind !== 'bed', kind !== 'wake']
  const applied = await applyAlarm({ ...(wake && { wakeOn: false }), ...(bed && { bedOn: false }) }, number)
  // After a failed save "off" proves nothing: the stored plan, perhaps not even read, still has the alarm on.
  const failed = hasError(applied, 'cancel') || hasError(applied, 'save')
  const loss = kind === 'all' ? '' : lossBeside([kind], applied)
  if (failed || (wake && applied.wakeOn) || (bed && applied.bedOn)) return failure(LINES.notCancelled + loss)
  if (kind !== 'all' && loss) return [remark(`${ALARM_NAMES[kind]}关了。${loss}`)]

  const check = await verifyAlarmPlans()
  if (!check.known) return [remark(LINES.notChecked)]
  const stray = (wake && check.wake === 'stray') || (bed && check.bed === 'stray')
  if (stray && (await sweepStrayPlans()).left !== 0) return failure(LINES.strayLeft)

  if (wake && !(await lastWakeToneClear())) return [{ receipt: { kind, tone: 'not_cleared' } }, remark(LINES.toneLeft)]
  return [{ receipt: { kind } }]
}

/** What the text plainly says is to stop. */
const offIn = (text: string) =>
  partsOf(text).flatMap(({ text, errand }) =>
    errand?.kind === 'alarm' && errand.plan.off ? { text, off: errand.plan } : [],
  )[0]
