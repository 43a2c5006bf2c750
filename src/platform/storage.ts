import AsyncStorage from '@react-native-async-storage/async-storage'
import { Platform } from 'react-native'
import type { KeyValueStore } from './contract'

/**
 * Android takes a value of any size, and then fails every read of one above 2 MB: whoever protects what it can't
 * read would be locked out for good. Such a write fails instead, and the value before it stays.
 */
const MOST_BYTES = 2_000_000

/** In UTF-8; each half of a surrogate pair counts as three bytes, which errs on the safe side. */
function fits(value: string): boolean {
  if (Platform.OS !== 'android' || value.length * 3 <= MOST_BYTES) return true
  let bytes = 0
  for (let at = 0; at < value.length && bytes <= MOST_BYTES; at++) {
    const code = value.charCodeAt(at)
    bytes += code < 0x80 ? 1 : code < 0x800 ? 2 : 3
  }
  return bytes <= MOST_BYTES
}

/** null removes what lies there. */
const write = (key: string, value: string | null) =>
  value === null ? AsyncStorage.multiRemove([key]) : AsyncStorage.setItem(key, value)

interface Writes {
  underWay: number
  /** What a restart would find; undefined when it could not be read. */
  kept: Promise<string | null | undefined>
}

const writes = new Map<string, Writes>()

/**
 * On an iPhone the library changes its memory before the file, and goes on answering from it when the phone had no room
 * for the file: whoever reads back would find the value kept, and it would be gone after a restart. So the value before
 * it is put back. Only the last of several writes does that, or it would undo a newer one.
 */
async function writeOrPutBack(key: string, value: string | null): Promise<void> {
  const own = writes.get(key) ?? { underWay: 0, kept: AsyncStorage.getItem(key).catch(() => undefined) }
  writes.set(key, own)
  own.underWay++
  try {
    await write(key, value)
    own.kept = Promise.resolve(value)
  } catch (error) {
    const kept = await own.kept
    if (own.underWay === 1 && kept !== undefined) await write(key, kept).catch(() => {})
    throw error
  } finally {
    own.underWay--
    if (!own.underWay) writes.delete(key)
  }
}

const isApple = Platform.OS === 'ios'

export const storage: KeyValueStore = {
  get: (key) => AsyncStorage.getItem(key),
  set: async (key, value) => {
    if (!fits(value)) throw new Error('value_too_large')
    await (isApple ? writeOrPutBack(key, value) : write(key, value))
  },
  remove: async (...keys) => {
    if (isApple) await Promise.all(keys.map((key) => writeOrPutBack(key, null)))
    else await AsyncStorage.multiRemove(keys)
  },
}
