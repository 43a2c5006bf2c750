import { pause } from '@/lib/pause'
import { parseJson } from '@/lib/shape'
import type { Tabs } from './contract'

/** The lock can reach the next tab before the data that the last tab stored. */
const CATCH_UP_MS = 100

const keyOf = (topic: string) => `${topic}:told`

async function alone<T>(name: string, step: () => Promise<T>): Promise<T> {
  // Pages that are not served securely have no locks.
  const locks = globalThis.window?.navigator?.locks
  if (!locks) return step()
  const atOnce = await locks.request(name, { ifAvailable: true }, async (lock) => lock && { result: await step() })
  return atOnce ? atOnce.result : locks.request(name, () => pause(CATCH_UP_MS).then(step))
}

export const tabs: Tabs = {
  alone,
  // Through the storage itself, so that a message never overtakes the write that it speaks of.
  tell: (topic, message) => {
    try {
      localStorage.setItem(keyOf(topic), JSON.stringify(message))
      localStorage.removeItem(keyOf(topic))
    } catch {
      // The storage is full or shut; then there is no write to speak of either.
    }
  },
  onTold: (topic, listener) => {
    const hear = ({ key, newValue }: StorageEvent) => {
      if (key === keyOf(topic) && newValue !== null) listener(parseJson(newValue))
    }
    globalThis.addEventListener?.('storage', hear)
    return () => globalThis.removeEventListener?.('storage', hear)
  },
}
