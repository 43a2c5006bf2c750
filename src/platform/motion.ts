import type { Motion } from './contract'

export const motion: Motion = {
  watch: (everyMs, listener) => {
    try {
      // The library's front file would wake every sensor it knows, and throws where one of them is missing.
      const sensor: typeof import('expo-sensors').Accelerometer = require('expo-sensors/build/Accelerometer').default
      sensor.setUpdateInterval(everyMs)
      const subscription = sensor.addListener(({ x, y, z }) => listener({ x, y, z }))
      return () => subscription.remove()
    } catch {
      return () => {}
    }
  },
}
