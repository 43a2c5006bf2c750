import { jest } from '@jest/globals'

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

/** Shakes the phone for the past second. The clock is stepped: on a busy machine real samples come too far apart. */
export function shakePhone() {
  const { now } = Date
  const from = now() - 1000
  for (let ms = 0; ms < 1000; ms += everyMs) {
    Date.now = () => from + ms
    for (const listener of [...listeners]) listener({ x: 2.4, y: 1, z: 0, timestamp: ms / 1000 })
  }
  Date.now = now
}
