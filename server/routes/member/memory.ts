import type { FastifyInstance } from 'fastify'
import { bodyOf, paramsOf, Refusal, signedIn } from '../../http'
import { keepOnly, memoryOf, summariesOf } from '../../memory'
import type { World } from '../../world'

/** To forget what is gone already is no failure: the first answer may have been lost. */
export function addMemory(app: FastifyInstance, world: World) {
  app.get('/api/me/memory', async (request) => ({ items: memoryOf(signedIn(world, request)).items }))

  app.delete('/api/me/memory', async (request) => {
    keepOnly(world, signedIn(world, request), [])
    return { ok: true }
  })

  app.delete('/api/me/memory/:id', async (request) => {
    const member = signedIn(world, request)
    const others = memoryOf(member).items.filter(({ id }) => id !== paramsOf(request).id)
    keepOnly(world, member, others)
    return { ok: true }
  })

  app.get('/api/me/doujuan-memory', async (request) => ({ items: summariesOf(world, signedIn(world, request)) }))

  app.delete('/api/me/doujuan-memory/:id', async (request) => {
    memoryOf(signedIn(world, request)).days.delete(paramsOf(request).id ?? '')
    return { ok: true }
  })

  app.get('/api/me/personalization', async (request) => ({ on: memoryOf(signedIn(world, request)).personalised }))

  app.post('/api/me/personalization', async (request) => {
    const memory = memoryOf(signedIn(world, request))
    const { on } = bodyOf(request)
    if (typeof on !== 'boolean') throw new Refusal(400, '没说开还是关')
    memory.personalised = on
    return { on }
  })
}
