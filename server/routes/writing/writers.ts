import type { FastifyInstance } from 'fastify'
import { DEFAULT_AVATAR_TAGS } from '@/constants/avatarTags'
import { bodyOf, memberOf, paramsOf, signedIn } from '../../http'
import type { World } from '../../world'
import { AVATAR_PATH, avatarPicture, chosenAvatar, drawAvatars, presets } from '../../writing/avatars'
import { deletePost } from '../../writing/posts'
import { agentPage, authorPage, follow, markdownOf, ownPage } from '../../writing/writerPages'
import { profileOf, setNickname, writerById, writerOf } from '../../writing/writers'

const ME = '/api/writing/me'
const AUTHOR = '/api/writing/users/:id'
const AVATAR = '/api/writing/avatar'

export function addWriters(app: FastifyInstance, world: World) {
  app.get(ME, async (request) => ownPage(world, signedIn(world, request)))
  app.patch(ME, async (request) => {
    const member = signedIn(world, request)
    setNickname(world, member, bodyOf(request).nickname)
    return profileOf(member)
  })
  app.get(`${ME}/profile`, async (request) => profileOf(signedIn(world, request)))
  app.get(`${ME}/export`, async (request) => ({ markdown: markdownOf(world, signedIn(world, request)) }))

  app.get(AUTHOR, async (request) => ({
    author: authorPage(world, writerById(world, paramsOf(request).id), memberOf(world, request)),
  }))
  app.post(`${AUTHOR}/follow`, async (request) =>
    follow(world, signedIn(world, request), writerById(world, paramsOf(request).id)),
  )
  app.get('/api/writing/agents/:key', async (request) => ({
    agent: agentPage(world, paramsOf(request).key, memberOf(world, request)),
  }))

  app.delete('/api/writing/posts/:id', async (request) => {
    deletePost(world, signedIn(world, request), paramsOf(request).id)
    return { ok: true }
  })

  app.get(`${AVATAR}/tags`, async () => ({ tags: DEFAULT_AVATAR_TAGS }))
  app.get(`${AVATAR}/presets`, async () => ({ presets: presets() }))
  app.post(`${AVATAR}/generate`, async (request) => drawAvatars(world, signedIn(world, request), bodyOf(request)))
  app.post(`${AVATAR}/choose`, async (request) => {
    const member = signedIn(world, request)
    const avatarUrl = chosenAvatar(member, bodyOf(request))
    setNickname(world, member, bodyOf(request).nickname)
    writerOf(member).avatarUrl = avatarUrl
    return profileOf(member)
  })
  app.get(`${AVATAR_PATH}/:id`, async (request, reply) => {
    const picture = avatarPicture(world, paramsOf(request).id)
    return reply.type('image/png').header('cache-control', 'max-age=3600').send(picture)
  })
}
