import { petText } from '@/companion/mascot/activity'
import { ALARM_CHANNEL, KIND_SLIM } from '@/constants/notificationKinds'
import { createChain } from '@/lib/chain'
import { fmtClock } from '@/lib/clock'
import { within } from '@/lib/pause'
import { isFields, numberOf, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import {
  askPermission,
  clockOf,
  kindOf,
  listScheduled,
  remindersOf,
  withdraw,
  withdrawAll,
} from '@/services/reminders/byKind'
import { readRecord, valueOr, writeRecord } from '@/services/storage/record'
import { variant } from './rules/units'

// The daily call to step on the scale. Switching it on can wait a long time for the user's permission, and a stop
// must not wait with it: the stop overtakes, says only what it could confirm, and the late switch-on takes back
// its own notification.

const KEY = 'lanhe:doujuan-slim-remind:v1'
const STOP_WAIT_MS = 3000
const USUAL = { hour: 7, minute: 30 }

const BODIES = [
  '主人早～上完厕所，先上秤称一下，豆卷等你的数。',
  '该称一下啦！空着肚子称最准，称完告诉豆卷。',
  '早！今天的秤会不会给惊喜？去称称看～',
]

interface Clock {
  hour: number
  minute: number
}

/** It belongs to the phone, not to the signed-in user. */
export interface SlimRemindState extends Clock {
  on: boolean
  id?: string | null
  /** An overtaken switch-on left this notification behind. */
  residue?: true
  /** Do-not-disturb has switched it off, and its end switches it on again, unless another switch comes first. */
  rests?: true
}

/** The id of the new notification, null when there is none, or the old one that would not go. */
export type SlimSwitchResult = string | null | { error: 'cancel_failed'; id: string }

type StopStep = 'read' | 'foreign_id' | 'cancel' | 'no_handle' | 'cancel_stray' | 'list' | 'inflight' | 'save'

export interface SlimStopResult {
  /**
   * off: a fresh list shows none. residue: one is still scheduled. unknown: the phone won't list them.
   * pending: none is scheduled, but a switch-on is still on its way.
   */
  state: 'off' | 'residue' | 'pending' | 'unknown'
  /** The reminder's time, as 07:30. */
  at: string | null
  /** What went wrong, in order. */
  steps: StopStep[]
}

const reminders = remindersOf(KIND_SLIM, ALARM_CHANNEL)
const inTurn = createChain()

let stops = 0
let lastStop: Promise<unknown> | null = null
/** The latest switch-on, until it is through. */
let inFlight: (Clock & { done: Promise<unknown> }) | null = null
let lateResidue: (Clock & { id: string }) | null = null

function shapeState(stored: unknown): SlimRemindState | null {
  if (!isFields(stored)) return null
  return {
    on: stored.on === true,
    hour: numberOf(stored.hour) ?? USUAL.hour,
    minute: numberOf(stored.minute) ?? USUAL.minute,
    id: textOf(stored.id) || null,
    ...(stored.residue === true && { residue: true }),
    ...(stored.rests === true && { rests: true }),
  }
}

const store = (state: SlimRemindState): Promise<boolean> => succeeds(writeRecord(KEY, state))

/** null when there is none, or it can't be read. */
export const getSlimRemind = async (): Promise<SlimRemindState | null> =>
  valueOr(await readRecord(KEY, shapeState), null)

export const slimLateResidue = () => lateResidue && { ...lateResidue }

/** A stale id may by now name the wake alarm. */
const isForeign = async (id: string) =>
  Boolean((await listScheduled())?.some((one) => one.id === id && kindOf(one) !== KIND_SLIM))

const listOurs = () => reminders.list().catch(() => null)

/** Cancels the stored notification and every other of its kind. Gives the id of one that would not go. */
async function cancelOld(): Promise<string | undefined> {
  const id = (await getSlimRemind())?.id
  if (id && !(await isForeign(id)) && !(await withdraw(id))) return id
  const [left] = await withdrawAll((await listOurs())?.map((one) => one.id) ?? [])
  return left
}

async function switchOff(clock: Clock, mark?: Pick<SlimRemindState, 'rests'>): Promise<SlimSwitchResult> {
  const stuck = await cancelOld()
  if (stuck) return { error: 'cancel_failed', id: stuck }
  await store({ on: false, ...clock, ...mark })
  return null
}

async function switchOn(clock: Clock, overtaken: () => boolean): Promise<SlimSwitchResult> {
  if (overtaken()) return null
  const stuck = await cancelOld()
  if (stuck) return { error: 'cancel_failed', id: stuck }
  if (!(await askPermission().catch(() => false))) return null
  const content = { title: '豆卷陪你瘦', body: petText(variant(BODIES, new Date().getDate())) }
  const id = await reminders.schedule(content, { type: 'daily', ...clock }).catch(() => null)
  if (!overtaken()) await store({ on: id !== null, ...clock, id })
  return id && overtaken() ? takeBack(id, clock) : id
}

/** Tries twice; what stays is remembered for the next stop. */
async function takeBack(id: string, clock: Clock): Promise<string | null> {
  const gone = (await withdraw(id)) || (await withdraw(id))
  lateResidue = gone ? null : { id, ...clock }
  await store(gone ? { on: false, ...clock } : { on: true, ...clock, id, residue: true })
  return gone ? null : id
}

/** Switches take effect in the order asked. Never rejects. */
export function setSlimRemind(on: boolean, hour = USUAL.hour, minute = USUAL.minute): Promise<SlimSwitchResult> {
  const clock = { hour, minute }
  if (!on) return inTurn(() => switchOff(clock))
  const [stopsBefore, stopBefore] = [stops, lastStop]
  const done: Promise<SlimSwitchResult> = inTurn(async () => {
    // A stop that is still sweeping would take the new notification along, or store "off" over it.
    await stopBefore
    const overtaken = () => stops !== stopsBefore
    const result = await switchOn(clock, overtaken)
    // A stop that gave up waiting has stored "on", which is wrong if the user then refuses the permission.
    if (overtaken() && (await listOurs())?.length === 0) await store({ on: false, ...clock })
    return result
  }).finally(() => {
    if (inFlight?.done === done) inFlight = null
  })
  inFlight = { ...clock, done }
  return done
}

/** For do-not-disturb. Never rejects. */
export async function restSlimRemind(): Promise<void> {
  if ((await getSlimRemind())?.on) await inTurn(() => switchOff(USUAL, { rests: true }))
}

/** The switch-on that is still on its way after the wait, if there is one. */
async function waitForSwitchOn(): Promise<Clock | null> {
  const flight = inFlight
  if (!flight) return null
  return within(STOP_WAIT_MS, flight.done).then(
    () => null,
    () => flight,
  )
}

/** Cancels the notification that is known by its id, and gives what was known of it. */
async function cancelKnown(steps: StopStep[]): Promise<SlimRemindState | null> {
  const read = await readRecord(KEY, shapeState)
  if (read.state === 'unreadable') steps.push('read')
  const stored = valueOr(read, null)
  const known = lateResidue && lateResidue.id !== stored?.id ? { on: true, ...lateResidue } : stored
  if (!known?.id) {
    if (known?.on) steps.push('no_handle')
  } else if (await isForeign(known.id)) {
    steps.push('foreign_id')
    return { ...known, id: null }
  } else if (!(await withdraw(known.id))) steps.push('cancel')
  return known
}

/** Cancels all of the kind and gives what a fresh list still shows; null when the phone won't tell. */
async function sweep(steps: StopStep[]) {
  let left = await listOurs()
  if (left?.length) {
    const stuck = await withdrawAll(left.map(({ id }) => id))
    steps.push(...stuck.map(() => 'cancel_stray' as const))
    left = await listOurs()
  }
  if (!left) steps.push('list')
  return left
}

async function stop(): Promise<SlimStopResult> {
  const steps: StopStep[] = []
  const late = await waitForSwitchOn()
  const known = await cancelKnown(steps)
  const left = await sweep(steps)

  const state = !left ? 'unknown' : left.length > 0 ? 'residue' : late ? 'pending' : 'off'
  if (state === 'pending') steps.push('inflight')
  if (state === 'off') lateResidue = null
  const { hour, minute } = known ?? USUAL
  const on = state !== 'off'
  if (!(await store({ on, hour, minute, id: (on && known?.id) || null }))) steps.push('save')

  const clock = left?.[0] ? (clockOf(left[0]) ?? known) : (late ?? (known?.on ? known : null))
  return { state, at: clock && fmtClock(clock.hour, clock.minute), steps }
}

/** The stop whose outcome is told to the user. It overtakes every switch-on that is not through. Never rejects. */
export function stopSlimRemind(): Promise<SlimStopResult> {
  stops++
  const stopping = stop()
  lastStop = stopping
  return stopping
}

const dayPart = (hour: number) => (hour < 5 ? '凌晨' : hour < 12 ? '早上' : hour < 18 ? '下午' : '晚上')

/** What to say after pausing the coaching; null when the reminder is confirmed off. */
export function pauseRemindLine(result: SlimStopResult | null): string | null {
  if (!result || result.state === 'off') return null
  const { state, at, steps } = result
  const reminder = `${at ? `${dayPart(Number.parseInt(at, 10))}${at} 那个` : ''}称体重的提醒`
  const paused = '陪练先停了，目标不动。'
  if (state === 'pending') {
    return `${paused}${reminder}刚才正好在设，还没落地，我还没法确认关掉；它一落地我就撤，要是撤不掉，到点可能还会响，跟我说一声我再撤一次。`
  }
  if (state === 'residue') {
    return `${paused}不过${reminder}没关掉，到点还会响；去「看详细」里再关一下，或者过会儿再跟我说一次。`
  }
  if (steps.includes('cancel') || steps.includes('cancel_stray')) {
    return `${paused}不过${reminder}我没撤成，手机也不让我核对，到点可能还会响；去「看详细」里关一下，或者过会儿再跟我说一次。`
  }
  return `${paused}${reminder}我试着撤了，但手机没让我核对，还没确认关掉，到点可能还会响；去「看详细」里看一下。`
}
