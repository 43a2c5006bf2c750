import * as SecureStore from 'expo-secure-store'
import type { KeyValueStore } from './contract'

export const secureStorage: KeyValueStore = {
  get: (key) => SecureStore.getItemAsync(key),
  set: (key, value) => SecureStore.setItemAsync(key, value),
  remove: async (...keys) => {
    for (const key of keys) await SecureStore.deleteItemAsync(key)
  },
}
