import type { FastifyInstance } from 'fastify'
import { memberOf, paramsOf, signedIn } from '../../http'
import { claimPacket, invitationsOf, packetsOf } from '../../ordering/promotions'
import type { Member, World } from '../../world'

const FREE_MEAL_EVERY_MS = 3 * 3_600_000

const linesAt = (now: number) => [
  { key: 'waimai', icon: '🛵', title: '外卖免配送费', sub: '三公里内，热着送到' },
  {
    key: 'free_meal',
    icon: '🎁',
    title: '霸王餐每三小时抽一位',
    sub: '下过单的都在里面',
    countdown_to: new Date((Math.floor(now / FREE_MEAL_EVERY_MS) + 1) * FREE_MEAL_EVERY_MS).toISOString(),
    countdown_label: '下一轮',
  },
]

/** The link leads to the app that this server serves. */
function shareOf(member: Member | null, url: string) {
  const lines = ['来岚禾一起吃蒙餐，注册就是会员。', url]
  if (member) lines.push(`注册时「推荐人手机号」填我的：${member.phone}`)
  return { title: '邀请好友来岚禾', text: lines.join('\n'), url }
}

export function addPromotions(app: FastifyInstance, world: World) {
  app.get('/api/promo/home', async (request) => {
    const member = memberOf(world, request)
    return {
      enabled: true,
      title: '岚禾会员福利',
      lines: linesAt(world.now()),
      ...invitationsOf(world, member),
      share: shareOf(member, `${request.protocol}://${request.host}/`),
    }
  })

  app.get('/api/promotions/inbox', async (request) => ({ items: packetsOf(world, signedIn(world, request)) }))

  app.post('/api/promotions/:id/claim', async (request) => ({
    benefit: claimPacket(world, signedIn(world, request), paramsOf(request).id ?? ''),
  }))
}
