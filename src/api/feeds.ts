import { closeSocket } from '@/lib/closeSocket'
import { appStates } from '@/platform/appStates'
import type { Socket, Unsubscribe } from '@/platform/contract'
import { sockets } from '@/platform/sockets'
import { type BoardSnapshot, fetchBoard } from './orders'
import { WS_URL } from './server'

const PAUSE_MS = 3000
/** In a lift, or behind a router that forgets it, a connection dies without a word. A quiet one looks the same. */
const LONGEST_SILENCE_MS = 60_000

/**
 * Keeps one socket open to the server's feed until the returned function is called. What the server tells while there is
 * none is missed. So `catchUp` is called when a new one is begun, as it may never open, and again once it is open.
 */
function subscribe(type: string, listener: (message: object) => void, catchUp = () => {}): Unsubscribe {
  // Only the current socket is listened to: one that was replaced or closed has nothing more to say.
  let current: Socket | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  /** When a lost socket was last replaced. */
  let replacedAt = 0

  function leave() {
    clearTimeout(timer)
    const socket = current
    current = null
    if (socket) closeSocket(socket)
  }

  function replace() {
    replacedAt = Date.now()
    connect()
  }

  function replaceIn(ms: number) {
    clearTimeout(timer)
    timer = setTimeout(replace, ms)
  }

  const tryLater = () => {
    current = null
    replaceIn(PAUSE_MS)
  }

  function connect() {
    leave()
    replaceIn(LONGEST_SILENCE_MS)
    catchUp()
    let socket: Socket
    try {
      socket = sockets.open(WS_URL)
    } catch {
      tryLater()
      return
    }
    current = socket
    let opened = false
    socket.onopen = () => {
      opened = true
      catchUp()
    }
    socket.onmessage = ({ data }) => {
      if (current !== socket) return
      replaceIn(LONGEST_SILENCE_MS)
      try {
        const message: unknown = JSON.parse(String(data))
        if (typeof message === 'object' && message && 'type' in message && message.type === type) listener(message)
      } catch {
        // Neither a broken message nor a listener's fault ends the feed.
      }
    }
    socket.onerror = () => socket.close()
    socket.onclose = () => {
      if (current !== socket) return
      // On a locked phone no timer runs. But a server that hangs up again and again is left alone for a while.
      if (!opened || Date.now() - replacedAt < PAUSE_MS) tryLater()
      else replace()
    }
  }

  connect()
  // The connection may have died while the phone was locked, and nobody wants to wait a minute to learn of it.
  const stopStates = appStates.onChange((state) => {
    if (state === 'active') connect()
  })
  return () => {
    stopStates()
    leave()
  }
}

/** The pickup board, as it stands and at every change. */
export function subscribeBoard(listener: (board: BoardSnapshot) => void): Unsubscribe {
  /** Numbers what is asked and told: an answer that comes after newer news is dropped. */
  let news = 0
  let newest = 0
  const tell = (board: BoardSnapshot, number = ++news) => {
    if (number < newest) return
    newest = number
    listener(board)
  }
  // The feed may report only changes.
  const ask = () => {
    const asked = ++news
    fetchBoard()
      .then((board) => tell(board, asked))
      .catch(() => {})
  }
  const stop = subscribe('board', (board) => tell(board), ask)
  return () => {
    newest = Number.POSITIVE_INFINITY
    stop()
  }
}

/** Tells that the live chat is worth fetching again. */
export const subscribeLiveChat = (listener: () => void): Unsubscribe => subscribe('live_chat_changed', () => listener())
