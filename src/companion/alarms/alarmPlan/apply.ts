import { ALARM_CHANNEL } from '@/constants/notificationKinds'
import { mutedLine, withdrawAll } from '@/services/reminders/byKind'
import { nextNumber, settle } from '../messageNumbers'
import { retireWakeTone } from '../wakeTone'
import { leftoversIn } from './check'
import {
  ALARM_KINDS,
  type Alarm,
  type AlarmError,
  type AlarmKind,
  type AlarmPatch,
  type AlarmPlan,
  type AlarmResult,
  alarmOf,
  fmt,
  OFF,
  overlay,
  withAlarm,
} from './plan'
import { adopt, bedtimes, idsOf, listOwn, scheduleDaily } from './schedules'
import { inTurn, readPlan, savePlan, tellChanged } from './state'

const MESSAGES = {
  cancel: '旧提醒没撤掉，稍后再试一次',
  permission: '手机没给通知权限',
  channel: '手机通知通道没建成，提醒没排上',
  schedule_bed: '睡觉提醒没排上，系统不让排',
  schedule_wake: '叫醒没排上，系统不让排',
  save: '设置没存住，请再试一次',
}

const errorOf = (step: keyof typeof MESSAGES): AlarmError => ({ step, message: MESSAGES[step] })

/** What a change has come to so far. */
interface Change {
  /** The alarms that were scheduled anew. */
  fresh: AlarmKind[]
  errors: AlarmError[]
}

/** All changes that were asked for and not yet carried out by the latest call. */
let pending: AlarmPatch = {}
let generation = 0

/**
 * Changes the plan, and places every reminder that is on anew. Of several quick calls the last one
 * applies them all and tells the errors; the others give the stored plan, without `errors`. `number` is that of the
 * words that ask for it; a change by hand is newer than all that was said.
 */
export function applyAlarm(patch: AlarmPatch, number = nextNumber()): Promise<AlarmResult> {
  const isPatched = (kind: AlarmKind) => Object.keys(patch).some((field) => field.startsWith(kind))
  settle(number, ALARM_KINDS.filter(isPatched))
  if (patch.wakeOn === false) void retireWakeTone()
  // Any other word on the bedtime is newer than what do-not-disturb remembers.
  pending = { ...pending, ...(patch.bedOn !== undefined && { bedRests: false }), ...patch }
  const mine = ++generation

  return inTurn(async () => {
    const { plan: prev, failed } = await readPlan()
    const newest = () => mine === generation
    if (failed) {
      if (newest()) pending = {}
      return { ...prev, errors: [errorOf('save')] }
    }
    if (!newest()) return prev

    // From here on the change is seen through, even if a newer call arrives: that call may fail.
    const result = await carryOut(prev, pending)
    if (newest()) {
      pending = {}
      return result
    }
    // This call's errors reach nobody, so the newer call tries to switch on again what they switched off.
    pending = { ...(prev.bedOn && { bedOn: true }), ...(prev.wakeOn && { wakeOn: true }), ...pending }
    return (await readPlan()).plan
  })
}

/**
 * The new schedules are placed first, then the plan is stored, and only then the old ones are withdrawn. So an app that is
 * killed in between rings twice at worst, which its next start mends, and never not at all.
 */
async function carryOut(prev: AlarmPlan, patch: AlarmPatch): Promise<AlarmResult> {
  const change: Change = { fresh: [], errors: [] }
  const wanted = overlay(prev, patch)
  const placed = await place(prev, wanted, change)
  // Whoever has decided about a bedtime, either way, needs no invitation to one.
  const isInvited = placed.wakeOn && !placed.bedOn && patch.bedOn !== false
  const plan = isInvited ? placed : { ...placed, firstBedId: '' }
  if (!(await savePlan(plan))) return takeBack(prev, plan, change)
  const next = await withdrawOld(prev, plan, change)
  tellChanged(next)
  const lost = ALARM_KINDS.filter((kind) => alarmOf(wanted, kind).on && !alarmOf(next, kind).on)
  const muted = change.fresh.length > 0 ? await mutedLine(ALARM_CHANNEL) : ''
  return { ...next, errors: change.errors, lost, ...(muted && { muted }) }
}

/** Gives the plan as it will ring. Where the phone refuses a new schedule, the old one stays. */
async function place(prev: AlarmPlan, wanted: AlarmPlan, { fresh, errors }: Change): Promise<AlarmPlan> {
  const isNeeded = ALARM_KINDS.some((kind) => alarmOf(wanted, kind).on)
  const readiness = isNeeded ? await bedtimes.ready({ ask: true }) : 'ready'
  if (readiness !== 'ready') errors.push(errorOf(readiness))
  let next = wanted
  for (const kind of ALARM_KINDS) {
    const alarm = alarmOf(wanted, kind)
    const id = alarm.on && readiness === 'ready' && (await scheduleDaily(kind, alarm))
    if (id) fresh.push(kind)
    if (id === '') errors.push(errorOf(`schedule_${kind}`))
    // Without the permission or the channel nothing rings, whatever is scheduled.
    const isOff = !alarm.on || readiness !== 'ready'
    next = withAlarm(next, kind, id ? { id } : isOff ? OFF : await asItRings(prev, kind))
  }
  return next
}

/** The alarm as the phone holds it now, whatever id the plan has for it. */
async function asItRings(plan: AlarmPlan, kind: AlarmKind): Promise<Alarm> {
  const alarm = alarmOf(plan, kind)
  const own = alarm.on && (await listOwn())
  if (!own) return alarm
  const held = own[kind].find(({ id }) => id === alarm.id) ?? own[kind][0]
  return held ? adopt(alarm, held) : { ...alarm, ...OFF }
}

/** Withdraws all of our schedules that the stored plan does not name. Gives the plan that is stored then. */
async function withdrawOld(prev: AlarmPlan, next: AlarmPlan, { errors }: Change): Promise<AlarmPlan> {
  const own = await listOwn()
  const old = own ? [...leftoversIn(own, next), ...idsOf(own.once)] : [prev.bedId, prev.wakeId, prev.firstBedId]
  const named = ['', next.bedId, next.wakeId, next.firstBedId]
  const left = await withdrawAll(old.filter((id) => !named.includes(id)))
  if (left.length === 0) return next
  errors.push({ ...errorOf('cancel'), ids: left })
  // What was switched off and still rings is shown as on, so that the user can switch it off again.
  const resisting = ALARM_KINDS.filter((kind) => !alarmOf(next, kind).on && left.includes(alarmOf(prev, kind).id))
  const ringing = resisting.reduce((plan, kind) => withAlarm(plan, kind, alarmOf(prev, kind)), next)
  return resisting.length > 0 && (await savePlan(ringing)) ? ringing : next
}

/** The stored plan is still the old one, and so are its schedules: withdraws the new ones, and tells what will ring. */
async function takeBack(prev: AlarmPlan, plan: AlarmPlan, { fresh, errors }: Change): Promise<AlarmResult> {
  const stuck = await withdrawAll(fresh.map((kind) => alarmOf(plan, kind).id))
  // The failed write may have gone through, and would name schedules that are gone.
  await savePlan(prev)
  const ringing = (kind: AlarmKind) =>
    [alarmOf(prev, kind), alarmOf(plan, kind)].filter(({ on, id }, at) => on && (at === 0 || stuck.includes(id)))
  const timesOf = (kind: AlarmKind) => ringing(kind).map(({ hour, minute }) => fmt(hour, minute))
  const message = stuck.length > 0 ? stillRingingText(timesOf('wake'), timesOf('bed')) : takenBackText(prev)
  const shown = ALARM_KINDS.reduce((sofar, kind) => withAlarm(sofar, kind, ringing(kind)[0] ?? {}), prev)
  return { ...shown, errors: [...errors, { step: 'save', message, stuck }] }
}

function stillRingingText(wake: string[], bed: string[]): string {
  const [wakeText, bedText] = [wake.length && `叫醒 ${wake.join('、')}`, bed.length && ` 睡觉 ${bed.join('、')}`]
  return `设置没存住，而且刚排的提醒没撤回（系统里现在是${wakeText || ''}${bedText || ''}），重开 App 后显示的可能不一致，请再试一次`
}

const takenBackText = ({ wakeOn, bedOn }: AlarmPlan) =>
  `设置没存住，刚排的提醒已撤回${wakeOn || bedOn ? '，原来的提醒已按原时间排回' : ''}，请再试一次`
