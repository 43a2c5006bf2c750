import type { FastifyInstance } from 'fastify'
import { memberOf, paramsOf } from '../../http'
import { READING_PAGE } from '../../pages/square/reading'
import { WALL_PAGE } from '../../pages/square/wall'
import type { World } from '../../world'
import { commentsOn, showComment } from '../../writing/discussion'
import { postById, postsFor } from '../../writing/posts'
import { cardOf } from '../../writing/postViews'
import { sendPage } from '../restaurant/pages'

// The square's two pages, and what only they ask for. A page is the same for everybody: who reads it is known
// only once its script has the token.

export function addSquare(app: FastifyInstance, world: World) {
  app.get('/j/w', async (_request, reply) => sendPage(reply, WALL_PAGE))
  app.get('/j/w/p/:id', async (_request, reply) => sendPage(reply, READING_PAGE))

  app.get('/api/w/cards', async (request) => {
    const reader = memberOf(world, request)
    return { cards: postsFor(world, reader).map((post) => cardOf(world, post, reader)) }
  })

  app.get('/api/w/talk/:id', async (request) => {
    const [post, reader] = [postById(world, paramsOf(request).id), memberOf(world, request)]
    const comments = commentsOn(world, post, reader).map((comment) => showComment(world, comment))
    return { card: cardOf(world, post, reader), comments }
  })
}
