import AsyncStorage from '@react-native-async-storage/async-storage'
import type { KeyValueStore } from './contract'

export const storage: KeyValueStore = {
  get: (key) => AsyncStorage.getItem(key),
  set: (key, value) => AsyncStorage.setItem(key, value),
  remove: (...keys) => AsyncStorage.multiRemove(keys),
}
