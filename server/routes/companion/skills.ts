import type { FastifyInstance } from 'fastify'
import { textOf } from '@/lib/shape'
import { bodyOf, memberOf, paramsOf, queryOf, Refusal, signedIn } from '../../http'
import { adopt, like, listSquare, report, share } from '../../skills/square'
import { teach } from '../../skills/teach'
import type { World } from '../../world'

const PATH = '/api/doujuan/skills'
const SQUARE = `${PATH}/square`
const LONGEST_SENTENCE = 300

/** Guests may teach, look and adopt: their skills stay on their phone. */
export function addSkills(app: FastifyInstance, world: World) {
  app.get(`${PATH}/flags`, async () => ({ skills: true, square: true }))

  app.post(`${PATH}/teach`, async (request) => {
    const text = textOf(bodyOf(request).text).trim()
    if (!text) throw new Refusal(400, '你还没说要教什么')
    return text.length > LONGEST_SENTENCE ? { ok: false, hint: '这一句太长啦，说短一点。' } : teach(text)
  })

  app.get(SQUARE, async (request) => {
    const { sort, before } = queryOf(request)
    return { skills: listSquare(world, memberOf(world, request), sort, before) }
  })
  app.post(SQUARE, async (request) => share(world, signedIn(world, request), bodyOf(request).recipe))
  app.post(`${SQUARE}/:id/like`, async (request) => like(world, signedIn(world, request), paramsOf(request).id))
  app.post(`${SQUARE}/:id/adopt`, async (request) => adopt(world, paramsOf(request).id))
  app.post(`${SQUARE}/:id/report`, async (request) => report(world, signedIn(world, request), paramsOf(request).id))
}
