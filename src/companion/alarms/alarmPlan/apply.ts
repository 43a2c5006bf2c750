import { withdraw, withdrawAll } from '@/services/reminders/byKind'
import { nextNumber, settle } from '../lastWord'
import { retireWakeTone } from '../wakeTone'
import {
  ALARM_KINDS,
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
import { bedtimes, idsOf, listOwn, scheduleDaily } from './schedules'
import { inTurn, readPlan, restoredIds, savePlan, stuckIds, tellChanged } from './state'

const MESSAGES = {
  cancel: '旧提醒没撤掉，稍后再试一次',
  permission: '手机没给通知权限',
  channel: '手机通知通道没建成，提醒没排上',
  schedule_bed: '睡觉提醒没排上，系统不让排',
  schedule_wake: '叫醒没排上，系统不让排',
  save: '设置没存住，请再试一次',
}

const errorOf = (step: keyof typeof MESSAGES): AlarmError => ({ step, message: MESSAGES[step] })

/** One change on its way from the stored plan to the next. */
interface Change {
  prev: AlarmPlan
  next: AlarmPlan
  /** Kinds whose old schedule could not be cancelled: they stay as they were. */
  held: Set<AlarmKind>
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
  pending = { ...pending, ...patch }
  const mine = ++generation

  return inTurn(async () => {
    const { plan: prev, failed } = await readPlan()
    const newest = () => mine === generation
    if (failed) {
      if (newest()) pending = {}
      return { ...prev, errors: [errorOf('save')] }
    }
    if (!newest()) return prev

    // From here on the change is seen through, even if a newer call arrives: the old schedules are
    // gone, and that call may fail before it has placed any.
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

async function carryOut(prev: AlarmPlan, patch: AlarmPatch): Promise<AlarmResult> {
  const change: Change = { prev, next: overlay(prev, patch), held: new Set(), errors: [] }
  for (const id of [...stuckIds]) if (await withdraw(id)) stuckIds.delete(id)
  await cancelOld(change, patch)
  await scheduleNew(change)
  if (!(await savePlan(change.next))) return rollBack(change)
  await cancelLeftovers(change)
  tellChanged(change.next)
  return { ...change.next, errors: change.errors }
}

/** However many schedules can't be cancelled, the user is told once. */
function noteUncancelled({ errors }: Change, ids: string[]) {
  if (ids.length === 0) return
  const told = errors.find(({ step }) => step === 'cancel')
  if (told) told.ids = [...new Set([...(told.ids ?? []), ...ids])]
  else errors.push({ ...errorOf('cancel'), ids })
}

/** The phone also refuses to cancel an id that it no longer knows. Kept, that id would be an alarm that never rings. */
async function isUnlisted(kind: AlarmKind, id: string): Promise<boolean> {
  const own = await listOwn()
  return own !== null && !idsOf(own[kind]).includes(id)
}

async function cancelOld(change: Change, patch: AlarmPatch) {
  const { firstBedId, bedOn } = change.next
  for (const kind of ALARM_KINDS) {
    const old = alarmOf(change.prev, kind)
    if (!old.id) continue
    const gone = (await withdraw(old.id)) || (await isUnlisted(kind, old.id))
    change.next = withAlarm(change.next, kind, gone ? { id: '' } : old)
    if (gone) continue
    change.held.add(kind)
    noteUncancelled(change, [old.id])
  }
  // Whoever has decided about a bedtime, either way, needs no invitation to one.
  if (!firstBedId || !(bedOn || patch.bedOn === false)) return
  if (await withdraw(firstBedId)) change.next = { ...change.next, firstBedId: '', firstBedDone: true }
  else noteUncancelled(change, [firstBedId])
}

async function scheduleNew(change: Change) {
  const wanted = ALARM_KINDS.filter((kind) => alarmOf(change.next, kind).on && !change.held.has(kind))
  if (wanted.length === 0) return
  const readiness = await bedtimes.ready({ ask: true })
  if (readiness !== 'ready') {
    change.next = { ...change.next, bedOn: false, wakeOn: false }
    change.errors.push(errorOf(readiness))
    return
  }
  for (const kind of wanted) {
    const id = await scheduleDaily(kind, alarmOf(change.next, kind))
    change.next = withAlarm(change.next, kind, id ? { id } : OFF)
    if (!id) change.errors.push(errorOf(`schedule_${kind}`))
  }
}

/** Cancels all of our schedules that the saved plan does not name; with both kinds off, also the invitation. */
async function cancelLeftovers(change: Change) {
  const { next, held } = change
  const own = await listOwn()
  if (!own) return noteUncancelled(change, [...stuckIds])
  const leftovers = ALARM_KINDS.flatMap((kind) => {
    const { on, id } = alarmOf(next, kind)
    // A kind that kept its old schedule may have a stale id: then a "leftover" is the only one that rings.
    return on && held.has(kind) ? [] : idsOf(own[kind]).filter((other) => !on || other !== id)
  })
  if (!next.bedOn && !next.wakeOn) leftovers.push(...idsOf(own.once))
  noteUncancelled(change, await withdrawAll(leftovers))
}

/** The stored plan is still the old one: brings the phone back to it, and tells what will really ring. */
async function rollBack({ prev, next, held, errors }: Change): Promise<AlarmResult> {
  const rolled: string[] = []
  const stuck: string[] = []
  const restored: string[] = []
  let ringing = prev
  for (const kind of ALARM_KINDS.filter((one) => !held.has(one))) {
    const [old, fresh] = [alarmOf(prev, kind), alarmOf(next, kind)]
    if (fresh.id && !(await withdraw(fresh.id))) {
      stuck.push(fresh.id)
      stuckIds.add(fresh.id)
      ringing = withAlarm(ringing, kind, fresh)
      continue
    }
    if (fresh.id) rolled.push(fresh.id)
    if (!old.on || !old.id) continue
    const id = await scheduleDaily(kind, old)
    ringing = withAlarm(ringing, kind, id ? { id } : OFF)
    if (!id) continue
    restored.push(id)
    restoredIds.set(kind, id)
  }
  const message = stuck.length > 0 ? stillRingingText(ringing) : takenBackText(restored.length > 0)
  return { ...ringing, errors: [...errors, { step: 'save', message, rolled, stuck, restored }] }
}

function stillRingingText(plan: AlarmPlan): string {
  const wake = plan.wakeOn ? `叫醒 ${fmt(plan.wakeHour, plan.wakeMinute)}` : ''
  const bed = plan.bedOn ? ` 睡觉 ${fmt(plan.bedHour, plan.bedMinute)}` : ''
  return `设置没存住，而且刚排的提醒没撤回（系统里现在是${wake}${bed}），重开 App 后显示的可能不一致，请再试一次`
}

const takenBackText = (restored: boolean) =>
  `设置没存住，刚排的提醒已撤回${restored ? '，原来的提醒已按原时间排回' : ''}，请再试一次`
