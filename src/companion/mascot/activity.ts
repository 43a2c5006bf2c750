import { useEffect, useReducer } from 'react'
import { createChain } from '@/lib/chain'
import { daysBetween } from '@/lib/clock'
import { addressed } from '@/lib/fixedLine'
import { fieldsOf, numberOf, parseJson, textOf } from '@/lib/shape'
import { createStore, useStore } from '@/lib/store'
import { cutText } from '@/lib/text'
import { storage } from '@/platform/storage'
import { writeRecord } from '@/services/storage/record'
import { callMe, syncCall } from './callForm'
import {
  ACTIVITY,
  ACTIVITY_DEFAULT,
  type ActivityLevel,
  cleanCall,
  DEFAULT_CALL,
  effectiveActivity,
  isActivityLevel,
  quietUntil,
} from './mascotRules'

/** How this phone's user wants the companion; it belongs to the phone, not to the signed-in user. */
export interface ActivityPref {
  level: ActivityLevel
  /** Quiet until this moment; 0: no timed quiet. */
  quietUntil: number
  /** Do-not-disturb until this moment; 0: none. */
  dndUntil: number
  /** Chosen form of address; empty: the default one. */
  call: string
  /** The user's own form of address, while one that came with a version of the companion is used in its place. */
  ownCall?: string
  city: string
  /** null: the user never said. */
  weatherOn: boolean | null
  lastSeenAt: number
  firstMetAt: number
}

const KEY = 'lanhe_doujuan_activity_v1'
const DAY = 86_400_000

const storedCall = (text: string) => {
  const call = cleanCall(text)
  return call === '主人' ? '' : call
}

function shapePref(value: unknown): ActivityPref {
  const stored = fieldsOf(value)
  const time = (name: string) => numberOf(stored[name]) ?? 0
  return {
    level: isActivityLevel(stored.level) ? stored.level : ACTIVITY_DEFAULT,
    quietUntil: time('quietUntil'),
    dndUntil: time('dndUntil'),
    call: storedCall(textOf(stored.call)),
    ownCall: typeof stored.ownCall === 'string' ? storedCall(stored.ownCall) : undefined,
    city: cutText(textOf(stored.city), 20),
    weatherOn: typeof stored.weatherOn === 'boolean' ? stored.weatherOn : null,
    lastSeenAt: time('lastSeenAt'),
    firstMetAt: numberOf(stored.firstMetAt) ?? time('lastSeenAt'),
  }
}

type Change = (pref: ActivityPref) => ActivityPref

const store = createStore({ pref: shapePref(null), loaded: false })
const inOrder = createChain()

/** Changes that are not stored yet. They are made again on top of what is: another tab may have written it. */
const unwritten: Change[] = []

/** Rejects when the phone can't read: the record that may lie there must not be written over then. */
async function readStored() {
  const stored = shapePref(parseJson(await storage.get(KEY)))
  const pref = unwritten.reduce((now, change) => change(now), stored)
  syncCall(pref.call)
  store.update((now) => ({ ...now, pref }))
}

const save = () =>
  inOrder(async () => {
    await readStored()
    const { length } = unwritten
    await writeRecord(KEY, store.getSnapshot().pref)
    unwritten.splice(0, length)
  }).catch(() => {})

function change(make: Change) {
  unwritten.push(make)
  const pref = make(store.getSnapshot().pref)
  void save()
  syncCall(pref.call)
  store.update((now) => ({ ...now, pref }))
}

const loading = inOrder(readStored)
  .catch(() => {})
  .then(() => store.update((now) => ({ ...now, loaded: true })))

/** Settles when the stored preferences are there; never fails. */
export const whenLoaded = (): Promise<void> => loading

export const getActivity = (): ActivityLevel => effectiveActivity(store.getSnapshot().pref)

export const getActivityPref = (): ActivityPref => ({ ...store.getSnapshot().pref })

export function setActivityLevel(level: string): void {
  if (isActivityLevel(level)) change((pref) => ({ ...pref, level, quietUntil: 0 }))
}

/** Never cuts a longer quiet short. */
export const quietFor24h = (now = Date.now()): void =>
  change((pref) => ({ ...pref, quietUntil: Math.max(pref.quietUntil, quietUntil(now)) }))

export function quietForDays(days?: number, now = Date.now()): void {
  const until = now + Math.max(1, numberOf(days) ?? 1) * DAY
  change((pref) => ({ ...pref, quietUntil: until, dndUntil: until }))
}

export const clearQuiet = (): void => change((pref) => ({ ...pref, quietUntil: 0, dndUntil: 0 }))

/**
 * With `ownCall` for a form that came with a version of the companion: the user's own one, which it replaces. To choose
 * the form in use once more changes nothing.
 */
export const setCall = (text: string, ownCall?: string): void =>
  change((pref) => {
    const call = storedCall(text)
    return call === pref.call ? pref : { ...pref, call, ownCall }
  })

export function setCity(text: string): void {
  const city = cutText(text.trim().replace(/[市县区]$/, ''), 20)
  change((pref) => ({ ...pref, city }))
}

/** Records a visit and gives the time since the last one; endless on the first. */
export function markSeen(now = Date.now()): number {
  const { lastSeenAt } = store.getSnapshot().pref
  change((pref) => ({ ...pref, lastSeenAt: now, firstMetAt: pref.firstMetAt || now }))
  return lastSeenAt ? now - lastSeenAt : Number.POSITIVE_INFINITY
}

/** Calendar days since the first visit, today included. */
export function daysTogether(now = Date.now()): number {
  const { firstMetAt } = store.getSnapshot().pref
  if (firstMetAt) return Math.max(1, daysBetween(new Date(firstMetAt), new Date(now)) + 1)
  // Views call this while they render, when the store must not change.
  queueMicrotask(() => change((pref) => ({ ...pref, firstMetAt: pref.firstMetAt || now })))
  return 1
}

/** A companion's line with the user's own form of address in place of 主人. */
export function petText(text?: string | null): string {
  const call = store.getSnapshot().pref.call || callMe()
  const line = text ?? ''
  const shown = line.replaceAll('主人', () => call)
  return addressed(line, shown)
}

export function useDoujuanActivity() {
  const { pref, loaded } = useStore(store)
  // A timed quiet ends without a change of the store, so the view is also redrawn every minute.
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useEffect(() => {
    const timer = setInterval(redraw, 60_000)
    return () => clearInterval(timer)
  }, [])
  const level = effectiveActivity(pref)
  const { quietUntil, city, weatherOn } = pref
  return { level, info: ACTIVITY[level], pref, quietUntil, call: pref.call || DEFAULT_CALL, city, weatherOn, loaded }
}
