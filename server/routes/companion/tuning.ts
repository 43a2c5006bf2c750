import type { FastifyInstance } from 'fastify'
import { textOf } from '@/lib/shape'
import { bodyOf, Refusal, signedIn } from '../../http'
import { historyOf, rewrite, rollBack, tuningOf, tuningsOf } from '../../tuning/tuning'
import type { World } from '../../world'

const PATH = '/api/me/doujuan-tuning'

export function addTuning(app: FastifyInstance, world: World) {
  app.get(PATH, async (request) => tuningOf(world, signedIn(world, request)))
  app.get(`${PATH}/history`, async (request) => historyOf(world, signedIn(world, request)))
  app.post(`${PATH}/rollback`, async (request) => rollBack(world, signedIn(world, request), bodyOf(request).version))
  app.post(`${PATH}/rewrite`, async (request) => {
    const member = signedIn(world, request)
    const { text, call } = bodyOf(request)
    if (typeof text !== 'string' || !text.trim()) throw new Refusal(400, '你还没说要改什么')
    return rewrite(world, member, text.slice(0, 500), textOf(call))
  })

  /** With `v15` false, members have the older record of habits alone, until it is set again. */
  app.post('/control/tuning', async (request) => {
    tuningsOf(world).v15 = bodyOf(request).v15 !== false
    return { ok: true }
  })
}
