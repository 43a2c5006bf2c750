import type { Fields } from '@/lib/shape'

export { fmtClock as fmt } from '@/lib/clock'

export interface AlarmPlan {
  bedOn: boolean
  bedHour: number
  bedMinute: number
  /** Do-not-disturb has switched the bedtime off, and its end switches it on again. */
  bedRests: boolean
  wakeOn: boolean
  wakeHour: number
  wakeMinute: number
  /** The one-time invitation to a bedtime has been placed, or no longer applies. */
  firstBedDone: boolean
  /** Ids of the scheduled notifications; "" for none. */
  bedId: string
  wakeId: string
  firstBedId: string
}

export const DEFAULTS: Readonly<AlarmPlan> = Object.freeze({
  bedOn: false,
  bedHour: 22,
  bedMinute: 30,
  bedRests: false,
  wakeOn: false,
  wakeHour: 7,
  wakeMinute: 0,
  firstBedDone: false,
  bedId: '',
  wakeId: '',
  firstBedId: '',
})

export const samePlan = (plan: AlarmPlan, other: AlarmPlan | null): boolean =>
  (Object.keys(DEFAULTS) as (keyof AlarmPlan)[]).every((field) => plan[field] === other?.[field])

export type AlarmKind = 'bed' | 'wake'
export const ALARM_KINDS: readonly AlarmKind[] = ['bed', 'wake']

/** What the user calls them. */
export const ALARM_NAMES = { bed: '睡觉提醒', wake: '叫醒' } as const

/** Callers see to it that hours and minutes are in range. */
export type AlarmPatch = Partial<Pick<AlarmPlan, `${AlarmKind}${'On' | 'Hour' | 'Minute'}` | 'bedRests'>>

export interface AlarmError {
  step: 'read' | 'cancel' | 'permission' | 'channel' | `schedule_${AlarmKind}` | 'save' | 'orphan'
  /** To be shown or spoken as it is. */
  message: string
  /** What could not be cancelled. */
  ids?: string[]
  /** After a failed save: new ones taken back, and new ones that still ring. */
  rolled?: string[]
  stuck?: string[]
}

/** `lost`: the alarms that were to be on, and are off. `muted`: what to tell where those that are on won't be heard. */
export type AlarmResult = AlarmPlan & { errors?: AlarmError[]; lost?: AlarmKind[]; muted?: string }

export const hasError = (result: AlarmResult, step: AlarmError['step']): boolean =>
  result.errors?.some((error) => error.step === step) ?? false

/**
 * What to add when a change of one reminder has cost the other, since both are placed anew, or when what was set won't be
 * heard; else "".
 */
export function lossBeside(kinds: readonly AlarmKind[], { lost = [], muted = '', ...plan }: AlarmResult): string {
  const other = lost.find((kind) => !kinds.includes(kind))
  const loss = other ? `原来的${ALARM_NAMES[other]}没能重新排上，现在关着，要的话再跟我定一次。` : ''
  return loss + (kinds.some((kind) => plan[`${kind}On`]) ? muted : '')
}

/** One kind's share of the plan. */
export interface Alarm {
  on: boolean
  hour: number
  minute: number
  id: string
}

export const OFF = { on: false, id: '' }

export const alarmOf = (plan: AlarmPlan, kind: AlarmKind): Alarm => ({
  on: plan[`${kind}On`],
  hour: plan[`${kind}Hour`],
  minute: plan[`${kind}Minute`],
  id: plan[`${kind}Id`],
})

export const withAlarm = (plan: AlarmPlan, kind: AlarmKind, { on, hour, minute, id }: Partial<Alarm>): AlarmPlan =>
  overlay(plan, { [`${kind}On`]: on, [`${kind}Hour`]: hour, [`${kind}Minute`]: minute, [`${kind}Id`]: id })

/** The plan with `fields` laid over it. Fields that no plan has, or of the wrong type, are left out. */
export function overlay(plan: AlarmPlan, fields: Fields): AlarmPlan {
  const fitting = Object.entries(DEFAULTS).filter(([name, sample]) => typeof fields[name] === typeof sample)
  return { ...plan, ...Object.fromEntries(fitting.map(([name]) => [name, fields[name]])) }
}
