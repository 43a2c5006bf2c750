import { storage } from '@/platform/storage'

/** What lies under a key. A value that could not be read must never be written over. */
export type Stored<T> = { state: 'absent' } | { state: 'unreadable' } | { state: 'value'; value: T }

/** Reads a JSON record. `shape` checks and narrows it where it enters; null means it is not one of ours. */
export async function readRecord<T>(key: string, shape: (value: unknown) => T | null): Promise<Stored<T>> {
  try {
    const text = await storage.get(key)
    if (text === null) return { state: 'absent' }
    const value = shape(JSON.parse(text))
    return value === null ? { state: 'unreadable' } : { state: 'value', value }
  } catch {
    return { state: 'unreadable' }
  }
}

export const writeRecord = (key: string, value: unknown): Promise<void> => storage.set(key, JSON.stringify(value))
