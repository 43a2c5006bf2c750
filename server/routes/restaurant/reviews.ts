import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { FastifyInstance, FastifyReply } from 'fastify'
import { textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { bodyOf, memberOf, paramsOf, queryOf, Refusal, signedIn } from '../../http'
import { createReview, eligibleOrders } from '../../reviews/checkin'
import { findUpload, keepUpload, UPLOAD_PATH } from '../../reviews/photos'
import { entriesBy, noteReport, publicReviews, shownEntry, statsOf } from '../../reviews/wall'
import { SEED_PHOTO_PATH } from '../../seed/reviews'
import type { World } from '../../world'

const SEED_PHOTOS = 'server/seed/photos'
const PAGE = 30
const LONGEST_REASON = 40

function sendPicture(reply: FastifyReply, type: string | undefined, bytes: Buffer | undefined) {
  if (!type || !bytes) throw new Refusal(404, '没有这张图')
  return reply.type(type).header('cache-control', 'public, max-age=86400').send(bytes)
}

export function addReviews(app: FastifyInstance, world: World) {
  app.get('/api/reviews', async (request) => {
    const { limit, dish, photos, before } = queryOf(request)
    const found = publicReviews(world).filter(
      (review) =>
        (!dish || review.dish_ids.includes(dish)) &&
        (!photos || review.photos.length > 0) &&
        (!before || review.created_at < before),
    )
    return { items: found.slice(0, Number(limit) || PAGE) }
  })

  app.get('/api/reviews/stats', async () => statsOf(world))

  app.post('/api/reviews/:id/like', async (request) => ({
    likes: ++shownEntry(world, paramsOf(request).id).review.likes,
  }))

  app.post('/api/reviews/:id/report', async (request) => {
    const reason = cutText(textOf(bodyOf(request).reason), LONGEST_REASON)
    if (!reason) throw new Refusal(400, '选一个理由', 'NO_REASON')
    noteReport(world, shownEntry(world, paramsOf(request).id), memberOf(world, request), reason)
    return { ok: true }
  })

  app.get('/api/reviews/eligible', async (request) => ({ orders: eligibleOrders(world, signedIn(world, request)) }))

  app.get('/api/reviews/mine', async (request) => ({
    items: entriesBy(world, signedIn(world, request)).map(({ review, status }) => ({ ...review, status })),
  }))

  app.post('/api/reviews/photo', async (request) => keepUpload(world, signedIn(world, request), bodyOf(request).image))

  app.post('/api/reviews', async (request) => createReview(world, signedIn(world, request), bodyOf(request)))

  app.get(`${UPLOAD_PATH}/:id`, async (request, reply) => {
    const upload = findUpload(world, paramsOf(request).id ?? '')
    return sendPicture(reply, upload?.type, upload?.bytes)
  })

  app.get(`${SEED_PHOTO_PATH}/:file`, async (request, reply) => {
    const file = paramsOf(request).file ?? ''
    const named = /^[\w-]+\.jpg$/.test(file)
    const bytes = named ? await readFile(join(SEED_PHOTOS, file)).catch(() => undefined) : undefined
    return sendPicture(reply, 'image/jpeg', bytes)
  })
}
