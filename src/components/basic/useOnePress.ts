import { useRef, useState } from 'react'

/** Runs one step at a time, whichever button asks, even when a second press comes before the screen is drawn again. */
export function useOnePress(): [busy: boolean, press: (step: () => unknown) => void] {
  const [busy, setBusy] = useState(false)
  const running = useRef(false)
  const mark = (on: boolean) => {
    running.current = on
    setBusy(on)
  }
  const press = (step: () => unknown) => {
    const work = !running.current && step()
    if (!(work instanceof Promise)) return
    mark(true)
    void work.finally(() => mark(false))
  }
  return [busy, press]
}
