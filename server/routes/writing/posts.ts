import type { FastifyInstance, FastifyRequest } from 'fastify'
import { numberOf } from '@/lib/shape'
import { bodyOf, memberOf, paramsOf, queryOf, signedIn } from '../../http'
import { AI_VOTERS, TOPICS } from '../../pages/jury'
import type { World } from '../../world'
import { commentersOf } from '../../writing/commenters'
import { addComment, setMark, showComment } from '../../writing/discussion'
import { feedFor, followingFeed, inboxOf, markSeen, noteRead } from '../../writing/feed'
import { postById } from '../../writing/posts'
import { detailOf } from '../../writing/postViews'
import { squarePage } from '../../writing/writerPages'
import { editProfile } from '../../writing/writers'
import { votesOf } from '../restaurant/pages'

const FEED = '/api/writing/feed'
const INBOX = '/api/writing/inbox'
const POST = '/api/writing/posts/:id'
const ME = '/api/w/me'

export function addPosts(app: FastifyInstance, world: World) {
  const postOf = (request: FastifyRequest) => postById(world, paramsOf(request).id)

  app.post('/control/commenters', async (request) => {
    commentersOf(world).waitMs = numberOf(bodyOf(request).waitMs) ?? commentersOf(world).waitMs
    return { ok: true }
  })

  app.get(FEED, async (request) => feedFor(world, memberOf(world, request), queryOf(request)))
  app.get(`${FEED}/following`, async (request) => followingFeed(world, signedIn(world, request), queryOf(request)))
  app.get(INBOX, async (request) => inboxOf(world, signedIn(world, request)))
  app.post(`${INBOX}/seen`, async (request) => {
    markSeen(world, signedIn(world, request), bodyOf(request).post_ids)
    return { ok: true }
  })

  app.get(POST, async (request) => {
    const { h, m } = queryOf(request)
    const minute = (numberOf(h) ?? 12) * 60 + (numberOf(m) ?? 0)
    const origin = `${request.protocol}://${request.host}`
    return { post: detailOf(world, postOf(request), memberOf(world, request), { minute, origin }) }
  })
  app.post(`${POST}/read`, async (request) => {
    noteRead(world, postOf(request), memberOf(world, request), bodyOf(request))
    return { ok: true }
  })
  const marking = (list: 'likedBy' | 'favedBy') => async (request: FastifyRequest) =>
    setMark(world, postOf(request), signedIn(world, request), list, bodyOf(request).on)
  app.post(`${POST}/like`, marking('likedBy'))
  app.post(`${POST}/fav`, marking('favedBy'))
  app.post(`${POST}/comments`, async (request) => ({
    comment: showComment(world, addComment(world, postOf(request), signedIn(world, request), bodyOf(request))),
  }))

  app.get(ME, async (request) => ({ me: squarePage(world, signedIn(world, request)) }))
  app.patch(ME, async (request) => {
    const member = signedIn(world, request)
    editProfile(world, member, bodyOf(request))
    return { me: squarePage(world, member) }
  })

  app.get('/api/jury/hot', async (request) => ({
    items: TOPICS.slice(0, numberOf(queryOf(request).limit) ?? undefined).map(({ id, claim, aiFor }) => ({
      id,
      text: claim,
      ai_for: aiFor,
      ai_against: AI_VOTERS - aiFor,
      human_votes: [...world.members.values()].filter((member) => votesOf(member).has(id)).length,
    })),
  }))
}
