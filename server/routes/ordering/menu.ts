import { createReadStream, existsSync } from 'node:fs'
import { join } from 'node:path'
import type { FastifyInstance } from 'fastify'
import type { DineMode } from '@/constants/dineMode'
import { memberOf, paramsOf, queryOf, Refusal } from '../../http'
import { menuOf, servedIn } from '../../ordering/menu'
import { MEMBER_RATE } from '../../seed/menu'
import type { World } from '../../world'
import { memberRecord } from '../member/account'

/** The photos that the app carries too, and those that only this menu has. */
const PICTURES = ['assets/dishes', 'server/seed/dishes']
const FOUNDERS = 3000

const pathOf = (file: string) => PICTURES.map((folder) => join(folder, file)).find((path) => existsSync(path))
const pictureOf = (id: string) => (pathOf(`${id}.jpg`) ? `/media/dishes/${id}.jpg` : undefined)

const modeOf = (text: string | undefined): DineMode =>
  text === 'takeout' || text === 'delivery' || text === 'shipping' ? text : 'dine_in'

export function addMenu(app: FastifyInstance, world: World) {
  app.get('/api/menu', async (request) => {
    const { mode, cats } = queryOf(request)
    const menu = menuOf(world)
    const member = memberOf(world, request)
    const dishes = menu.dishes.filter((dish) => servedIn(dish, modeOf(mode)))
    return {
      items: dishes.map(({ portion, aliases, contains, modes, ...dish }) => ({
        ...dish,
        // The app asks with `cats` and carries these photos itself; other readers need their address.
        ...(!cats && !dish.images && { image: pictureOf(dish.id) }),
      })),
      categories: menu.categories,
      kitchen: { banner_out: menu.banner },
      app_discount_rate: MEMBER_RATE,
      opening: {
        enabled: true,
        founder_rate: MEMBER_RATE,
        founder_quota: FOUNDERS,
        founder_taken: world.members.size,
        founder_full: world.members.size >= FOUNDERS,
        member_rate: MEMBER_RATE,
        ...(member && memberRecord(member).opening),
      },
    }
  })

  app.get('/media/dishes/:file', async (request, reply) => {
    const file = paramsOf(request).file ?? ''
    const path = /^\w+\.jpg$/.test(file) && pathOf(file)
    if (!path) throw new Refusal(404, '没有这张图')
    return reply.type('image/jpeg').header('cache-control', 'public, max-age=86400').send(createReadStream(path))
  })
}
