/** A socket's `readyState` until it is open. */
export const CONNECTING = 0

interface Closable {
  onopen: (() => void) | null
  readonly readyState: number
  close(): void
}

/** A browser complains of a socket that ends before it is open, so such a one is closed as soon as it is. */
export function closeSocket(socket: Closable): void {
  if (socket.readyState === CONNECTING) socket.onopen = () => socket.close()
  else socket.close()
}
