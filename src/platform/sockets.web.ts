import type { Socket, Sockets } from './contract'

export const sockets: Sockets = {
  open: (url) => {
    const socket = new WebSocket(url)
    socket.binaryType = 'arraybuffer'
    return socket as unknown as Socket
  },
}
