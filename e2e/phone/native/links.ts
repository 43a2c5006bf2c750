type Listener = (event: { url: string }) => void

/** The phone keeps the last link until it is cleared, also from an app that does not listen yet. */
let last: string | null = null
const listeners = new Set<Listener>()

export const linking = {
  getLinkingURL: () => last,
  clearInitialURL() {
    last = null
  },
  addEventListener(_type: 'url', listener: Listener) {
    listeners.add(listener)
    return { remove: () => listeners.delete(listener) }
  },
}

/** A finger on a link in another app. */
export function tapLink(url: string) {
  last = url
  for (const listener of [...listeners]) listener({ url })
}
