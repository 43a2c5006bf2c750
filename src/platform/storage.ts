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

export const storage: KeyValueStore = {
  get: (key) => AsyncStorage.getItem(key),
  set: (key, value) => (fits(value) ? AsyncStorage.setItem(key, value) : Promise.reject(new Error('value_too_large'))),
  remove: (...keys) => AsyncStorage.multiRemove(keys),
}
