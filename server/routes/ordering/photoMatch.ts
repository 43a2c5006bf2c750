import type { FastifyInstance } from 'fastify'
import { bodyOf, Refusal } from '../../http'
import { menuOf } from '../../ordering/menu'
import type { World } from '../../world'

const PROPOSED = 3

export function addPhotoMatch(app: FastifyInstance, world: World) {
  world.say('This server sees no photos: whatever one shows, it names the next three dishes of the menu')
  let next = 0

  app.post('/api/doujuan/photo-match', async (request) => {
    if (!bodyOf(request).image) throw new Refusal(400, '没有照片')
    const dishes = menuOf(world).dishes.filter(({ available, price }) => available !== false && price !== null)
    const items = dishes
      .slice(next, next + PROPOSED)
      .map(({ id, name, price, images, emoji }) => ({ id, name, price, image: images?.[0], emoji }))
    next = next + PROPOSED < dishes.length ? next + PROPOSED : 0
    return { confirm: `豆卷猜是${items[0]?.name}，主人看对不对？`, items }
  })
}
