import { jest } from '@jest/globals'
import { pause } from '@/lib/pause'

const listeners = new Set<(sample: object) => void>()
let everyMs = 100

// The library brings a deaf native half of its own, which `nativeModule` can't replace.
jest.doMock('expo-sensors/build/ExponentAccelerometer', () => ({
  setUpdateInterval: (ms: number) => {
    everyMs = ms
  },
  addListener: (_event: string, listener: (sample: object) => void) => {
    listeners.add(listener)
    return { remove: () => listeners.delete(listener) }
  },
}))

export const sensorRuns = () => listeners.size > 0

/** Shakes the phone for a second. */
export async function shakePhone() {
  for (let ms = 0; ms < 1000; ms += everyMs) {
    for (const listener of [...listeners]) listener({ x: 2.4, y: 1, z: 0, timestamp: ms / 1000 })
    await pause(everyMs)
  }
}
