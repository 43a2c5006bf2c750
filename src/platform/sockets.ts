import type { Socket, Sockets } from './contract'

// The framework's socket takes headers as a third argument that its types leave out.
type SocketWithHeaders = new (
  url: string,
  protocols: string[] | null,
  options: { headers: Record<string, string> },
) => WebSocket

export const sockets: Sockets = {
  open: (url, headers = {}) =>
    new (WebSocket as unknown as SocketWithHeaders)(url, null, { headers }) as unknown as Socket,
}
