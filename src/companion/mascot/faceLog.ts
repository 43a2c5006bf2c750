import { createChain } from '@/lib/chain'
import { fieldsOf, listOf, numberOf, parseJson, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { storage } from '@/platform/storage'
import { tabs } from '@/platform/tabs'
import { deletedAccounts, GUEST, type Identity, identityOf } from '@/services/account/identity'
import { writeRecord } from '@/services/storage/record'

// What the user and the companion last said to each other, kept on the phone for each user.

export interface FaceLogLine {
  /** "dj" is the companion. */
  who: 'me' | 'dj'
  text: string
  at: number
}

const KEY = 'lanhe_face_log_v1'
const MOST_LINES = 60
const LONGEST_LINE = 400

let owner: Identity = GUEST
/** The owner's lines, once asked for. */
let log: Promise<FaceLogLine[]> | null = null

tabs.onTold(KEY, () => {
  log = null
})

/** Reads and writes one after another: who comes back to a log finds the last line written. */
const inTurn = createChain()

const shape = (stored: unknown): FaceLogLine[] =>
  listOf(stored).flatMap((entry) => {
    const { who, text, at } = fieldsOf(entry)
    return (who === 'me' || who === 'dj') && textOf(text) ? [{ who, text: textOf(text), at: numberOf(at) ?? 0 }] : []
  })

function load(): Promise<FaceLogLine[]> {
  if (log) return log
  const key = `${KEY}:${owner}`
  const reading = inTurn(() => storage.get(key)).then((text) => {
    // Older versions kept one log for everyone who used the phone.
    storage.remove(KEY).catch(() => {})
    return shape(parseJson(text))
  })
  // A log that can't be read is asked for again next time, and never written over.
  reading.catch(() => {
    if (log === reading) log = null
  })
  log = reading
  return reading
}

export function setFaceLogOwner(id: string | number | null | undefined): void {
  const next = identityOf({ id })
  if (next === owner) return
  owner = next
  log = null
}

/** Never rejects. */
export async function addFaceLog(who: FaceLogLine['who'], text: string): Promise<void> {
  const said = cutText(text.trim(), LONGEST_LINE)
  if (!said) return
  const speaker = owner
  try {
    const lines = await load()
    const last = lines[lines.length - 1]
    if (owner !== speaker || deletedAccounts.has(speaker) || (last?.who === who && last.text === said)) return
    lines.push({ who, text: said, at: Date.now() })
    lines.splice(0, lines.length - MOST_LINES)
    await inTurn(() => writeRecord(`${KEY}:${speaker}`, lines))
    tabs.tell(KEY, null)
  } catch {
    // The line stays in memory and is stored with the next one.
  }
}

export function forgetFaceLog(identity: Identity): Promise<void> {
  if (identity === owner) log = null
  return inTurn(() => storage.remove(`${KEY}:${identity}`))
}

/** Oldest first. */
export const getFaceLog = async (): Promise<FaceLogLine[]> => [...(await load().catch(() => []))]
