import { countBodyRecordWrite } from '@/companion/safety/bodyPrivacy'
import { createKeyedChain } from '@/lib/keyedChain'
import { listOf, parseJson } from '@/lib/shape'
import { storage } from '@/platform/storage'
import { deletedAccounts, identityOf, type Someone } from '@/services/account/identity'
import { emptyRecord, type SlimRecord, type WeightEntry } from '../rules/record'
import { mergeProfile, mergeSlim } from './merge'
import { shapeRecord } from './shapeRecord'

export { mergeList, mergeProfile, mergeSlim, nextSeqLocal } from './merge'

// The only writer of the body record. Several callers work on it at once, each from a copy that it loaded a
// moment ago, so a save never overwrites: it merges the caller's change onto what is stored now.

const MAX_ENTRIES = 400

export const slimKeyFor = (user: Someone) => `lanhe_slim_v1:${identityOf(user)}`

const UNKNOWN_STATUSES = ['readerror', 'parseerror', 'unsupported'] as const

export type SlimStatus = 'absent' | 'empty' | 'valid' | (typeof UNKNOWN_STATUSES)[number]

/** Nobody can tell what the user's data is, so nothing may be written over it. */
const slimUnknown = (status: SlimStatus) => UNKNOWN_STATUSES.some((unknown) => unknown === status)

export interface SlimReadResult {
  status: SlimStatus
  /** The stored text: null when there is none, undefined when the phone could not read. */
  raw?: string | null
  /** null for the unknown statuses. */
  data: SlimRecord | null
}

export interface LoadedSlim extends SlimRecord {
  readStatus: SlimStatus
}

const isEmpty = ({ profile, weights, meals, workouts }: SlimRecord) =>
  [Object.keys(profile), weights, meals, workouts].every((list) => list.length === 0)

/** undefined when the phone could not read. */
const readText = (key: string) => storage.get(key).catch(() => undefined)

/** Never rejects. */
export async function readSlimTyped(user: Someone): Promise<SlimReadResult> {
  const raw = await readText(slimKeyFor(user))
  if (raw === undefined) return { status: 'readerror', data: null }
  if (raw === null) return { status: 'absent', raw, data: emptyRecord() }
  const value = parseJson(raw)
  if (value === undefined) return { status: 'parseerror', raw, data: null }
  const data = shapeRecord(value)
  if (!data) return { status: 'unsupported', raw, data }
  return { status: isEmpty(data) ? 'empty' : 'valid', raw, data }
}

/** Never rejects: a record that can't be read comes as an empty one with `readFailed`. */
export async function loadSlim(user: Someone): Promise<LoadedSlim> {
  const { status, data } = await readSlimTyped(user)
  return { ...(data ?? emptyRecord()), ...(slimUnknown(status) && { readFailed: true }), readStatus: status }
}

const FAILURES = {
  unknown_base: '原来的身体记录没读清，一笔不写',
  unknown_disk: '当前身体记录没读清，一笔不写',
  not_written: '没写进去',
  /** The change may or may not be stored; it must not be repeated blindly. */
  commit_unknown: '写的结果核不了',
}

export class SlimStoreError extends Error {
  readonly slim = true
  readonly code: keyof typeof FAILURES

  constructor(code: keyof typeof FAILURES, message = FAILURES[code]) {
    super(message)
    this.code = code
  }
}

/** The stored record could not be read, and was left as it is. */
export const wasUnreadable = (error: unknown) =>
  error instanceof SlimStoreError && (error.code === 'unknown_base' || error.code === 'unknown_disk')

export const unreadableLine = (matter: string) =>
  `手机里原来的身体记录这会儿没读出来，我一笔没动、原来的都还在；${matter}这次也先没记，等会儿再跟我说一次。`

/** What to tell the user about a failed save of `matter`; null when the caller's own "not stored" says it all. */
export function slimFailLine(error: unknown, matter = '这件事'): string | null {
  if (wasUnreadable(error)) return unreadableLine(matter)
  if (!(error instanceof SlimStoreError && error.code === 'commit_unknown')) return null
  return `${matter}写的时候手机没回准信，我核不了到底记没记上；先别重复说，等会儿我再核一遍。`
}

/** A write that throws may have landed all the same; what is stored afterwards tells. */
async function write(key: string, text: string, before: string | null | undefined) {
  try {
    await storage.set(key, text)
  } catch {
    const after = await readText(key)
    if (after !== text) throw new SlimStoreError(after === before ? 'not_written' : 'commit_unknown')
  }
}

const newest = <T>(list: T[]) => listOf(list).slice(-MAX_ENTRIES) as T[]

/** The very first weight stays: what a member has lost since the first day is counted from it. */
function withFirst(list: WeightEntry[]): WeightEntry[] {
  const weights = listOf(list) as WeightEntry[]
  return [...weights.slice(0, 1), ...weights.slice(1).slice(1 - MAX_ENTRIES)]
}

const inTurn = createKeyedChain()

export interface SaveOptions {
  /** The very record that `next` was made from. Without it, `next` replaces what is stored. */
  base?: SlimRecord
  /** From `nextSeqLocal`: a profile key that a write with a later one has changed is left alone. */
  seq?: number | null
}

/** Gives the record as it is stored now. Rejects with a `SlimStoreError`. */
export function saveSlim(user: Someone, next: SlimRecord, { base, seq }: SaveOptions = {}): Promise<LoadedSlim> {
  const key = slimKeyFor(user)
  return inTurn(key, async () => {
    if (deletedAccounts.has(identityOf(user))) throw new SlimStoreError('not_written')
    if (next.readFailed || base?.readFailed) throw new SlimStoreError('unknown_base')
    const { raw, data: disk } = await readSlimTyped(user)
    if (!disk) throw new SlimStoreError('unknown_disk')
    const { profile, weights, meals, workouts } = base
      ? mergeSlim(base, next, disk, seq)
      : { ...next, profile: seq ? mergeProfile({}, next.profile, {}, seq) : next.profile }
    const record = { profile, weights: withFirst(weights), meals: newest(meals), workouts: newest(workouts) }
    await write(key, JSON.stringify(record), raw)
    countBodyRecordWrite()
    return { ...record, readStatus: 'valid' }
  })
}

/** For a deleted account; the consent to share lies in the record and goes with it. */
export function forgetSlim(user: Someone): Promise<void> {
  const key = slimKeyFor(user)
  return inTurn(key, async () => {
    await storage.remove(key)
    countBodyRecordWrite()
  })
}

export type Edit = (record: SlimRecord) => SlimRecord

/** Saves what `edit` makes of `base`. The usual way to write: the two can't get out of step. */
export const editSlim = (user: Someone, base: SlimRecord, edit: Edit, seq?: number | null): Promise<LoadedSlim> =>
  saveSlim(user, edit(base), { base, seq })
