import { ordersOf } from '../../orders'
import { claimPacket, packetsOf } from '../../promotions'
import { entriesBy } from '../../reviews/wall'
import { POINT_CENTS } from '../../world'
import { action, aside, type Intent, say, signInFirst, when } from '../reply'
import { yuan } from './menu'

// A member's red packets and points.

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

export const MEMBERSHIP: Intent[] = [when(/红包|优惠/, packets), when(/^[^晒]*积分/, points)]
