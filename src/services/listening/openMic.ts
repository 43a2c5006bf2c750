// Who takes down the user's words now. All that sounds meanwhile would be sent as theirs.

/** Each with whether it gives way: a call closes its own for what has to be said at once. */
const open = new Map<object, boolean>()
const waiting: (() => void)[] = []

/** Also to be told of a microphone that is about to open, or closes only for a moment. */
export function setMicOpen(who: object, isOpen: boolean, givesWay = false): void {
  if (isOpen) open.set(who, givesWay)
  else open.delete(who)
  if (!isMicOpen()) for (const goOn of waiting.splice(0)) goOn()
}

export const isAnyMicOpen = (): boolean => open.size > 0
export const isMicOpen = (): boolean => [...open.values()].includes(false)

export const untilMicsClosed = (): Promise<void> =>
  new Promise((resolve) => {
    if (!isMicOpen()) resolve()
    else waiting.push(resolve)
  })
