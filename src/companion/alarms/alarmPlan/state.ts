import { invalidateSummaryCache } from '@/companion/safety/bodyPrivacy'
import { createChain } from '@/lib/chain'
import { quietlyAsync } from '@/lib/quietly'
import { isFields } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import type { NotificationContent, Unsubscribe } from '@/platform/contract'
import { readFailed, readRecord, valueOr, writeRecord } from '@/services/storage/record'
import { type AlarmPlan, DEFAULTS, overlay, samePlan } from './plan'

// The stored plan, and what this run of the app knows beyond it.

const KEY = 'lanhe:doujuan-alarm:v1'

/** Whatever changes the plan or the phone's schedules takes its turn here. */
export const inTurn = createChain()

let lastKnown: AlarmPlan = DEFAULTS
/** The last known plan was written, but could not be read back. Until it is, it counts more than what is stored. */
let unread = false

interface AlarmHooks {
  /** May give other content for the wake call. */
  decorateWake?:
    | ((content: NotificationContent) => Promise<NotificationContent | null> | NotificationContent | null)
    | null
}

export const hooks: AlarmHooks = {}

export const setAlarmHooks = (given: AlarmHooks): void => void Object.assign(hooks, given)

const listeners = new Set<(plan: AlarmPlan) => unknown>()

/** Called after every saved change. */
export function onAlarmChanged(listener: (plan: AlarmPlan) => unknown): Unsubscribe {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function tellChanged(plan: AlarmPlan): void {
  for (const listener of listeners) void quietlyAsync(() => listener(plan))
}

const readStored = () => readRecord(KEY, (value) => (isFields(value) ? overlay(DEFAULTS, value) : null))

/**
 * When the read `failed`, the plan is the last one known: good to show, but nothing may be done by it.
 * Taking it for "all off" would cancel the wake call. A plan is `absent` also where what is stored is none.
 */
export async function readPlan(): Promise<{ plan: AlarmPlan; failed: boolean; absent: boolean }> {
  const stored = await readStored()
  const failed = readFailed(stored)
  if (!failed && unread) unread = !samePlan(lastKnown, valueOr(stored, null))
  if (!failed && !unread) lastKnown = valueOr(stored, DEFAULTS)
  return { plan: lastKnown, failed, absent: !failed && stored.state !== 'value' && !unread }
}

/**
 * Reads the plan back to know whether it is saved: a write may be dropped without a word, or fail after it was done.
 * If it can't be read, the write's own result counts.
 */
export async function savePlan(plan: AlarmPlan): Promise<boolean> {
  const written = await succeeds(writeRecord(KEY, plan))
  const stored = await readStored()
  const trusted = written && readFailed(stored)
  if (!trusted && !samePlan(plan, valueOr(stored, null))) return false
  unread = trusted
  lastKnown = plan
  invalidateSummaryCache()
  return true
}

/** The plan as it is stored, at once: it waits for no change and repairs nothing. */
export const peekAlarm = async (): Promise<AlarmPlan> => (await readPlan()).plan
