// Who takes down the user's words now. All that sounds meanwhile would be sent as theirs.

const open = new Set<object>()
const waiting: (() => void)[] = []

/** Also to be told of a microphone that is about to open, or closes only for a moment. */
export function setMicOpen(who: object, isOpen: boolean): void {
  if (isOpen) open.add(who)
  else open.delete(who)
  if (open.size === 0) for (const goOn of waiting.splice(0)) goOn()
}

export const isMicOpen = (): boolean => open.size > 0

export const untilMicsClosed = (): Promise<void> =>
  new Promise((resolve) => {
    if (open.size === 0) resolve()
    else waiting.push(resolve)
  })
