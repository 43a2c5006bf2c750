import { storage } from '@/platform/storage'

/**
 * What lies under a key. Of an unreadable one, `why` tells "failed" (the phone did not answer: a good
 * record may lie there, and must never be written over) from "garbled" (it is no JSON, or not ours).
 */
export type Stored<T> =
  { state: 'absent' } | { state: 'unreadable'; why: 'failed' | 'garbled' } | { state: 'value'; value: T }

/** Reads a JSON record. `shape` checks and narrows it where it enters; null means it is not one of ours. */
export async function readRecord<T>(key: string, shape: (value: unknown) => T | null): Promise<Stored<T>> {
  let why: 'failed' | 'garbled' = 'failed'
  try {
    const text = await storage.get(key)
    if (text === null) return { state: 'absent' }
    why = 'garbled'
    const value = shape(JSON.parse(text))
    return value === null ? { state: 'unreadable', why } : { state: 'value', value }
  } catch {
    return { state: 'unreadable', why }
  }
}

export const readFailed = (stored: Stored<unknown>): boolean => stored.state === 'unreadable' && stored.why === 'failed'

/** The value, or `otherwise` where there is none to be had. */
export const valueOr = <T, O>(stored: Stored<T>, otherwise: O): T | O =>
  stored.state === 'value' ? stored.value : otherwise

export const writeRecord = (key: string, value: unknown): Promise<void> => storage.set(key, JSON.stringify(value))

/** Writes and reads back. Rejects with "readback_mismatch" when the phone kept something else. */
export async function writeChecked(key: string, value: unknown): Promise<void> {
  const text = JSON.stringify(value)
  await storage.set(key, text)
  if ((await storage.get(key)) !== text) throw new Error('readback_mismatch')
}
