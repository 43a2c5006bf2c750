import { zheText } from '@/lib/money'
import { ordersOf } from '../../ordering/orders'
import { claimPacket, INVITE_AWARD, noteInvitation, packetsOf } from '../../ordering/promotions'
import { entriesBy } from '../../reviews/wall'
import { MEMBER_RATE } from '../../seed/menu'
import { POINT_CENTS } from '../../world'
import { action, aside, type Intent, say, signInFirst, when } from '../reply'
import { yuan } from './menu'

// What a member gets: prices, red packets and points.

const CLAIMS = /(帮我|给我|替我|我要|^)领(?!了|过)|红包领[一了]/
const ASKS_END = /过期|到期|有效|截止|到(什么时候|哪天)/

const packets: Intent = (asked) => {
  const { world, member, text } = asked
  if (!member) return signInFirst(asked, '红包得放进你自己的账户，先登录一下？', 'claim_promotion')
  const promo = packetsOf(world, member).find(({ status }) => status !== 'used')
  if (!promo) return say('packets', ['这周的用过啦，下周一再来。'])

  const tell = (line: string, type: string, payload: object) =>
    say('packets', [line], { actions: [action(asked, type, payload)] })
  const cta = promo.status === 'claimable' ? { kind: 'claim' } : undefined
  if (ASKS_END.test(text)) return tell(`${promo.expires_text}，别放过期了。`, 'promo.reminder', { promo, cta })
  if (!cta) return tell('这周的已经在你兜里了。', 'promo.inbox', { promo })
  if (CLAIMS.test(text))
    return tell('领好了，点餐时就能用。', 'promo.claimed', { promo: claimPacket(world, member, promo.id) })
  return tell('有一个，还没领呢。', 'promo.inbox', { promo, cta })
}

const points: Intent = (asked) => {
  const { world, member } = asked
  if (!member) return signInFirst(asked, '登录了我才看得到你的积分。')
  const spent = ordersOf(world)
    .all.filter(({ memberId, points_used, status }) => memberId === member.id && points_used && status !== 'cancelled')
    .map(({ created_at: at, pickup_no, points_used }) => ({ at, label: `${pickup_no} 号单`, amount: -points_used }))
  const earned = entriesBy(world, member).flatMap(({ by, review }) =>
    by?.award ? [{ at: review.created_at, label: '晒单', amount: by.award }] : [],
  )
  const entries = [...spent.reverse(), ...earned]
    .sort((a, b) => b.at.localeCompare(a.at))
    .map(({ at, ...entry }) => entry)
  return say('points', [`你有 ${member.points} 分。`, aside(asked, `下单时一分抵 ${yuan(POINT_CENTS / 100)}。`)], {
    actions: [action(asked, 'points.summary', { balance: member.points, entries })],
  })
}

/** The words that a member's poster teaches. */
const nameInviter: Intent = (asked) => {
  const { world, member, text } = asked
  if (!member) return signInFirst(asked, '先办个会员，「推荐人手机号」填他的，你俩都得积分。')
  const phone = /1\d{10}/.exec(text)?.[0]
  const inviter = [...world.members.values()].find((other) => other.phone === phone && other !== member)
  if (!inviter) return say('invite', ['没找着这位会员。', '连着他的手机号再说一遍？'])
  const counted = noteInvitation(world, inviter, member)
  return say('invite', [counted ? `欢迎！你俩各得 ${INVITE_AWARD} 分。` : '介绍人只算一回，你已经有啦。'])
}

const discount: Intent = (asked) =>
  say('discount', [`会员全场${zheText(MEMBER_RATE)}。`, aside(asked, '注册就是会员，还送一份薯条。')])

export const MEMBERSHIP: Intent[] = [
  when(/(介绍|推荐)我来/, nameInviter),
  when(/红包|优惠/, packets),
  when(/^[^晒]*积分/, points),
  when(/[打几]折(?!的)|折扣|会员.{0,4}好处/, discount),
  when(/配送费|运费/, () => say('fee', ['外卖免配送费，店里出。'])),
  when(/霸王餐/, () => say('free-meal', ['霸王餐在这台试用的服务器上不开奖。'])),
]
