import type { FastifyInstance } from 'fastify'
import type { WebSocket } from 'ws'
import type { World } from '../world'

interface Feeds {
  sockets: Set<WebSocket>
  board: object[]
}

const feeds = new WeakMap<World, Feeds>()

function feedsOf(world: World): Feeds {
  const known = feeds.get(world) ?? { sockets: new Set(), board: [] }
  feeds.set(world, known)
  return known
}

/** Sends a message to every open phone. Each takes the types that it listens for. */
export function publish(world: World, message: { type: string; [more: string]: unknown }): void {
  const text = JSON.stringify(message)
  for (const socket of feedsOf(world).sockets) socket.send(text)
}

/** What the pickup board shows from now on: the orders of the day that are not yet collected, oldest first. */
export function showOnBoard(world: World, orders: object[]): void {
  feedsOf(world).board = orders
  publish(world, { type: 'board', orders })
}

export function addFeeds(app: FastifyInstance, world: World) {
  const known = feedsOf(world)

  app.get('/ws', { websocket: true }, (socket) => {
    known.sockets.add(socket)
    // A phone that was cut off hears at once what it missed.
    socket.send(JSON.stringify({ type: 'board', orders: known.board }))
    socket.on('close', () => known.sockets.delete(socket))
  })

  app.get('/api/board', async () => ({ orders: known.board }))
}
