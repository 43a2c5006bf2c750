import type { FastifyInstance } from 'fastify'
import { bodyOf } from '../http'
import { followScreens } from '../whereabouts'
import { keptFor, type World } from '../world'

/** What phones told of their use and their troubles, newest last. */
export interface Told {
  events: Record<string, unknown>[]
  lines: Record<string, unknown>[]
}

const KEPT = 2000

export const toldTo = keptFor<World, Told>(() => ({ events: [], lines: [] }))

export function addTracking(app: FastifyInstance, world: World) {
  const { events, lines } = toldTo(world)

  app.post('/api/track', async (request) => {
    const sent = bodyOf(request).events
    if (Array.isArray(sent)) {
      events.push(...sent)
      followScreens(world, sent)
    }
    events.splice(0, events.length - KEPT)
    return { ok: true }
  })

  app.post('/api/client-log', async (request) => {
    const { type, detail } = bodyOf(request)
    lines.push({ type, detail })
    lines.splice(0, lines.length - KEPT)
    world.say(`The phone says ${type}: ${detail}`)
    return { ok: true }
  })
}
