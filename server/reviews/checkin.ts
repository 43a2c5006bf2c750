import type { DineMode } from '@/constants/dineMode'
import { bjDate } from '@/lib/bjDate'
import { type Fields, listOf, textOf } from '@/lib/shape'
import { Refusal } from '../http'
import { type Order, ordersOf } from '../ordering/orders'
import type { Review } from '../seed/reviews'
import type { Member, World } from '../world'
import { writerOf } from '../writing/writers'
import { photosFor } from './photos'
import { AWARD, entriesBy, wallOf } from './wall'

// Writing a review: one for an order, and points for the first of a day.

const ELIGIBLE_MS = 30 * 86_400_000
const SHORTEST_TEXT = 5
const LONGEST_TEXT = 300
/** A link, a number to call or an account to add waits for a person to read it. */
const LOOKS_LIKE_AN_AD = /https?:|www\.|\d{7}|加(我)?微信/i

const KINDS: Record<DineMode, string> = { dine_in: '堂食', takeout: '打包', delivery: '外卖', shipping: '次日达' }

/** Each dish once, however many lines it has. */
const dishesOf = ({ items }: Order) => new Map(items.map(({ id, name }) => [id, name]))

function openOrders(world: World, member: Member): Order[] {
  const reviewed = new Set(entriesBy(world, member).map(({ by }) => by?.orderId))
  return ordersOf(world).all.filter(
    (order) =>
      order.memberId === member.id &&
      order.payment_status === 'paid' &&
      order.status !== 'cancelled' &&
      world.now() - Date.parse(order.created_at) <= ELIGIBLE_MS &&
      !reviewed.has(order.id),
  )
}

export const eligibleOrders = (world: World, member: Member) =>
  openOrders(world, member)
    .reverse()
    .map((order) => ({
      id: order.id,
      kind: KINDS[order.fulfillment],
      created_at: order.created_at,
      pickup_no: order.pickup_no,
      dishes: [...dishesOf(order).values()],
    }))

/** The stamp is the wall's page cursor, so no two reviews may share one. */
function nextStamp(world: World): string {
  const newest = Date.parse(wallOf(world).entries[0]?.review.created_at ?? '') || 0
  return new Date(Math.max(world.now(), newest + 1)).toISOString()
}

function reviewOf(world: World, member: Member, order: Order, given: Fields): Review {
  const { stars } = given
  const text = textOf(given.text).trim()
  const photos = photosFor(world, member, listOf(given.photo_ids).map(textOf))
  if (typeof stars !== 'number' || ![1, 2, 3, 4, 5].includes(stars)) throw new Refusal(400, '先打个星', 'BAD_STARS')
  if (text.length > LONGEST_TEXT) throw new Refusal(400, `最多写 ${LONGEST_TEXT} 个字`, 'TOO_LONG')
  if (!photos.length && text.length < SHORTEST_TEXT) throw new Refusal(400, '拍张照片，或者多写几个字', 'TOO_SHORT')
  const dishes = dishesOf(order)
  return {
    id: world.newId('rv'),
    /** A 网名 that is chosen later signs this review too: the name from the sign-up ends in digits of the phone number. */
    get name() {
      return writerOf(member).nickname || member.name
    },
    kind: KINDS[order.fulfillment],
    order_day: bjDate(order.created_at),
    stars,
    verified: true,
    text,
    photos,
    featured: false,
    reply: '',
    likes: 0,
    dishes: [...dishes.values()],
    dish_ids: [...dishes.keys()],
    created_at: nextStamp(world),
  }
}

function awardFor(world: World, member: Member, photos: number): number {
  const today = bjDate(world.now())
  if (entriesBy(world, member).some(({ by, review }) => by?.award && bjDate(review.created_at) === today)) return 0
  return photos >= 3 ? AWARD.photo3 : photos > 0 ? AWARD.photo : AWARD.text
}

export function createReview(world: World, member: Member, given: Fields) {
  const order = openOrders(world, member).find(({ id }) => id === given.order_id)
  if (!order) throw new Refusal(409, '这一单晒过了，或者还不能晒', 'NOT_ELIGIBLE')
  const wall = wallOf(world)
  const review = reviewOf(world, member, order, given)
  const waits = LOOKS_LIKE_AN_AD.test(review.text)
  const status = waits ? 'pending' : 'public'
  const award = waits ? 0 : awardFor(world, member, review.photos.length)
  const breakfast = !waits && wall.breakfast && review.photos.length > 0 && !member.extra.breakfast

  wall.entries.unshift({ review, status, by: { memberId: member.id, orderId: order.id, award } })
  member.points += award
  if (breakfast) member.extra.breakfast = review.id
  return { award, points: member.points, status, breakfast, message: waits ? '店里看过就上墙' : '已经上墙了' }
}
