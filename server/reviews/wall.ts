import { Refusal } from '../http'
import { ordersOf } from '../ordering/orders'
import { EARLIER_ORDERS, type Review, reviewsAt } from '../seed/reviews'
import { keptFor, type Member, POINT_CENTS, type World } from '../world'

// The reviews, and what the public sees of them.

export const AWARD = { text: 1, photo: 3, photo3: 5, feature: 5 }

/** A review that this many members have reported is taken off the wall. */
const REPORTS_TO_HIDE = 3

export interface Entry {
  review: Review
  status: 'public' | 'pending' | 'hidden'
  /** Absent for the reviews that the server starts with. */
  by?: { memberId: string; orderId: string; award: number }
  reporters?: Set<string>
}

export interface Wall {
  /** Newest first. */
  entries: Entry[]
  /** Whether a member's first review with a photo earns a breakfast. */
  breakfast: boolean
}

export const wallOf = keptFor<World, Wall>((world) => ({
  entries: reviewsAt(world.now()).map((review) => ({ review, status: 'public' })),
  breakfast: true,
}))

/** A deleted account takes its reviews with it. */
const shownOn = (world: World) =>
  wallOf(world).entries.filter(({ status, by }) => status === 'public' && (!by || world.members.has(by.memberId)))

export const publicReviews = (world: World): Review[] => shownOn(world).map(({ review }) => review)

export const entriesBy = (world: World, member: Member): Entry[] =>
  wallOf(world).entries.filter(({ by }) => by?.memberId === member.id)

export function shownEntry(world: World, id: string | undefined): Entry {
  const entry = shownOn(world).find(({ review }) => review.id === id)
  if (!entry) throw new Refusal(404, '这条晒单不在了', 'NOT_FOUND')
  return entry
}

export function noteReport(world: World, entry: Entry, member: Member | null, reason: string) {
  world.say(`Somebody reported the review of ${entry.review.name}: ${reason}`)
  if (!member) return
  entry.reporters = new Set(entry.reporters).add(member.id)
  if (entry.reporters.size >= REPORTS_TO_HIDE) entry.status = 'hidden'
}

export function statsOf(world: World) {
  const reviews = publicReviews(world)
  const dishes = new Map<string, { id: string; name: string; n: number }>()
  for (const review of reviews) {
    for (const [index, id] of review.dish_ids.entries()) {
      dishes.set(id, { id, name: review.dishes[index] ?? id, n: (dishes.get(id)?.n ?? 0) + 1 })
    }
  }
  return {
    orders: EARLIER_ORDERS + ordersOf(world).all.filter((order) => order.payment_status === 'paid').length,
    reviews: reviews.length,
    avg_stars: reviews.reduce((sum, { stars }) => sum + stars, 0) / (reviews.length || 1),
    award: AWARD,
    value_cents: POINT_CENTS,
    breakfast: wallOf(world).breakfast,
    dishes: [...dishes.values()].sort((a, b) => b.n - a.n),
  }
}
