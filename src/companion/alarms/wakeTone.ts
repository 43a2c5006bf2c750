import { KIND_WAKE } from '@/constants/notificationKinds'
import { createChain } from '@/lib/chain'
import { dayOf } from '@/lib/clock'
import { fieldsOf, numberOf, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { cutText } from '@/lib/text'
import { storage } from '@/platform/storage'
import { remindersOf } from '@/services/reminders/byKind'
import { readFailed, readRecord, valueOr, writeRecord } from '@/services/storage/record'

// Around the wake call: the wish to be woken softly, and the mark that the user is up. Nothing here rejects.

const TONE_KEY = 'lanhe:doujuan-wake-tone:v1'
const EPOCH_KEY = 'lanhe:doujuan-wake-tone-epoch:v1'
const AWAKE_KEY = 'lanhe:doujuan-morning-awake:v1'
const LONGEST_NOTE = 12

export interface WakeTone {
  tone: 'gentle'
  /** How to be woken, in the user's own words. */
  toneNote: string
  at: number
  /** Grows whenever the wake call is turned off, which voids an older tone even where its record can't be removed. */
  epoch: number
}

const inTurn = createChain()
let knownEpoch: number | null = null
let lastRetirement = Promise.resolve(true)

/** null when the phone can't read it. Taken for 0, it would void a new tone or bring back a retired one. */
async function epochNow(): Promise<number | null> {
  if (knownEpoch !== null) return knownEpoch
  const stored = await readRecord(EPOCH_KEY, numberOf)
  if (!readFailed(stored)) knownEpoch ??= valueOr(stored, 0)
  return knownEpoch
}

const readTone = () => readRecord(TONE_KEY, fieldsOf)

/** Anything but a gentle tone removes the stored one. */
export const saveWakeTone = (pref?: { tone: string; toneNote?: string } | null): Promise<boolean> =>
  inTurn(async () => {
    if (pref?.tone !== 'gentle') return succeeds(storage.remove(TONE_KEY))
    const toneNote = cutText(textOf(pref.toneNote), LONGEST_NOTE)
    const epoch = await epochNow()
    return epoch !== null && succeeds(writeRecord(TONE_KEY, { tone: 'gentle', toneNote, at: Date.now(), epoch }))
  })

export async function loadWakeTone(): Promise<WakeTone | null> {
  const stored = fieldsOf(valueOr(await readTone(), null))
  if (stored.tone !== 'gentle') return null
  const epoch = await epochNow()
  if (epoch === null || (numberOf(stored.epoch) ?? epoch) !== epoch) return null
  return { tone: 'gentle', toneNote: textOf(stored.toneNote), at: numberOf(stored.at) ?? 0, epoch }
}

async function clearRun(upToEpoch = Number.POSITIVE_INFINITY): Promise<boolean> {
  const epoch = numberOf(valueOr(await readTone(), null)?.epoch) ?? 0
  return epoch > upToEpoch || succeeds(storage.remove(TONE_KEY))
}

export const clearWakeTone = (upToEpoch?: number): Promise<boolean> => inTurn(() => clearRun(upToEpoch))

/** Voids the tone saved so far, for good. False when its record is still there. */
export function retireWakeTone(): Promise<boolean> {
  lastRetirement = inTurn(async () => {
    // If the epoch could not be read or stored, the stored tone still holds the latest one.
    const toneEpoch = numberOf(valueOr(await readTone(), null)?.epoch) ?? 0
    const epoch = Math.max((await epochNow()) ?? 0, toneEpoch) + 1
    knownEpoch = epoch
    await succeeds(writeRecord(EPOCH_KEY, epoch))
    if (await clearRun(epoch - 1)) return true
    if (!(await succeeds(writeRecord(TONE_KEY, { tone: 'retired', epoch, at: Date.now() })))) return false
    const after = await readTone()
    return !readFailed(after) && valueOr(after, null)?.tone !== 'gentle'
  })
  return lastRetirement
}

/** The outcome of the latest retirement, such as the one that turning the wake call off has just started. */
export const lastWakeToneClear = (): Promise<boolean> => lastRetirement

/** Takes the wake calls, of whatever day, out of the tray. */
export const hushTodayWake = (): Promise<{ dismissed: number; ok: boolean }> => remindersOf(KIND_WAKE).dismissShown()

export const markMorningAwake = (wakeId = '', at = Date.now()): Promise<boolean> =>
  succeeds(writeRecord(AWAKE_KEY, { day: dayOf(at), wakeId, at }))

/** Whether the user said today that they are up, for this wake call or any. null when that can't be read. */
export async function morningAwakeToday(wakeId = '', now = Date.now()): Promise<boolean | null> {
  const stored = await readRecord(AWAKE_KEY, fieldsOf)
  if (stored.state !== 'value') return stored.state === 'absent' ? false : null
  const marked = textOf(stored.value.wakeId)
  return stored.value.day === dayOf(now) && (!marked || !wakeId || marked === wakeId)
}
