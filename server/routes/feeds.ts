import type { FastifyInstance } from 'fastify'
import type { WebSocket } from 'ws'
import { keptFor, type World } from '../world'

interface Feeds {
  sockets: Set<WebSocket>
  board: object[]
}

const feedsOf = keptFor<World, Feeds>(() => ({ sockets: new Set(), board: [] }))

const boardMessage = (orders: object[]) => ({ type: 'board', orders })

/** Every open phone hears it. */
export function tellFeeds(world: World, message: { type: string }): void {
  const text = JSON.stringify(message)
  for (const socket of feedsOf(world).sockets) socket.send(text)
}

/** What the pickup board shows from now on; every open phone hears of it. */
export function showOnBoard(world: World, orders: object[]): void {
  feedsOf(world).board = orders
  tellFeeds(world, boardMessage(orders))
}

export function addFeeds(app: FastifyInstance, world: World) {
  const known = feedsOf(world)

  app.get('/ws', { websocket: true }, (socket) => {
    known.sockets.add(socket)
    // A phone that was cut off hears at once what it missed.
    socket.send(JSON.stringify(boardMessage(known.board)))
    socket.on('close', () => known.sockets.delete(socket))
  })

  app.get('/api/board', async () => ({ orders: known.board }))
}
