import type { FastifyInstance } from 'fastify'
import { queryOf } from '../../http'

/**
 * There is nothing new to tell here by itself. To see the app tell something, plan the reply with
 * `POST /control/reply`.
 */
export function addNotices(app: FastifyInstance) {
  app.get('/api/app/update', async (request) => ({ has_update: false, latest: queryOf(request).version ?? '' }))
  app.post('/api/app/update-gift', async () => ({ ok: false }))
  app.get('/api/announcements/current', async () => ({ item: null }))
  app.post('/api/announcements/:id/seen', async () => ({ ok: true }))
}
