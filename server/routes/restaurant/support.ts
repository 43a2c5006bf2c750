import type { FastifyInstance } from 'fastify'
import type { World } from '../../world'

export const STORE_PHONE = '01000000000'

/** No staff sit behind this server: its chat address leads to a page that says so. */
export function addSupport(app: FastifyInstance, _world: World) {
  app.get('/api/support/contact', async ({ protocol, host }) => ({
    phone: STORE_PHONE,
    wecom_url: `${protocol}://${host}/support`,
  }))
}
