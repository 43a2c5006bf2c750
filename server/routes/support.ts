import type { FastifyInstance } from 'fastify'
import type { World } from '../world'

const STORE_PHONE = '04710000000'

/** No staff sit behind this server: its chat address leads to a page that says so. */
export function addSupport(app: FastifyInstance, _world: World) {
  app.get('/api/support/contact', async ({ protocol, host }) => ({
    phone: STORE_PHONE,
    wecom_url: `${protocol}://${host}/support`,
  }))

  app.get('/support', async (_request, reply) =>
    reply
      .type('text/plain; charset=utf-8')
      .send('这是供试用的岚禾服务器，这里没有人值班。正式的客服由餐厅的服务器提供。'),
  )
}
