import { appStates } from './appStates'

/** Before anything that Android shows only over an app in front. */
export function untilActive(): Promise<void> {
  return new Promise((resolve) => {
    if (appStates.current() === 'active') return resolve()
    const stop = appStates.onChange((state) => {
      if (state !== 'active') return
      stop()
      resolve()
    })
  })
}
