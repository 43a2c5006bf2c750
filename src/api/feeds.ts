import { closeSocket } from '@/lib/closeSocket'
import type { Socket, Unsubscribe } from '@/platform/contract'
import { sockets } from '@/platform/sockets'
import type { BoardSnapshot } from './orders'
import { WS_URL } from './server'

const RECONNECT_MS = 3000

/** Keeps one socket open to the server's feed until the returned function is called. */
function subscribe(type: string, listener: (message: object) => void): Unsubscribe {
  // Only the current socket is listened to: one that was replaced or closed has nothing more to say.
  let current: Socket | null = null
  let timer: ReturnType<typeof setTimeout> | undefined

  const tryLater = () => {
    current = null
    timer = setTimeout(connect, RECONNECT_MS)
  }

  function connect() {
    let socket: Socket
    try {
      socket = sockets.open(WS_URL)
    } catch {
      tryLater()
      return
    }
    current = socket
    socket.onmessage = ({ data }) => {
      if (current !== socket) return
      try {
        const message: unknown = JSON.parse(String(data))
        if (typeof message === 'object' && message && 'type' in message && message.type === type) listener(message)
      } catch {
        // Neither a broken message nor a listener's fault ends the feed.
      }
    }
    socket.onerror = () => socket.close()
    socket.onclose = () => {
      if (current === socket) tryLater()
    }
  }

  connect()
  return () => {
    clearTimeout(timer)
    const socket = current
    current = null
    if (socket) closeSocket(socket)
  }
}

/** The pickup board, at every change. */
export const subscribeBoard = (listener: (board: BoardSnapshot) => void): Unsubscribe => subscribe('board', listener)

/** Tells that the live chat is worth fetching again. */
export const subscribeLiveChat = (listener: () => void): Unsubscribe => subscribe('live_chat_changed', () => listener())
