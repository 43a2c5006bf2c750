import type { KeyValueStore } from './contract'

export const storage: KeyValueStore = {
  get: async (key) => localStorage.getItem(key),
  set: async (key, value) => localStorage.setItem(key, value),
  remove: async (...keys) => {
    for (const key of keys) localStorage.removeItem(key)
  },
}
