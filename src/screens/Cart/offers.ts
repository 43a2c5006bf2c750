import { fetchMyPoints } from '@/api/account'
import { fetchMenu, getMenuRate, type MemberPerks } from '@/api/menu'
import { fetchOrderPaymentAvailability, type OrderPaymentAvailability } from '@/api/orders'
import { getWeeklyCoupon, type WeeklyCoupon } from '@/api/promotions'
import { getToken } from '@/api/server'
import { isDiscount } from '@/lib/money'
import { numberOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore, useStore } from '@/lib/store'
import { auth, identityNow, type User, useAuth } from '@/services/account/auth'
import { GUEST, type Identity, identityOf } from '@/services/account/identity'

// What the sums of the cart depend on beside the basket. It outlives the screen, so that the next visit
// begins with the last sums instead of building them up line by line.

export interface Points {
  balance: number
  /** Worth of one point. */
  cents: number
  /** The most of an order that points may pay, as a share. */
  cap: number
}

export interface Offers {
  /** What members pay of the list price; null without a discount. */
  rate: number | null
  opening: MemberPerks | null
  points: Points | null
  coupon: WeeklyCoupon | null
  /** Which ways to pay online are open; null until the server has told. */
  availability: OrderPaymentAvailability | null
}

/** Rate and opening gifts are undefined until the cart's own menu has answered; null is an answer. */
type Known = Omit<Offers, 'rate' | 'opening'> & Partial<Offers> & { owner: Identity }

const PERSONAL = { opening: undefined, points: null, coupon: null }
const store = createStore<Known>({ ...PERSONAL, availability: null, owner: GUEST })

const belongsTo = (offers: Known, owner: Identity): Known =>
  offers.owner === owner ? offers : { ...offers, ...PERSONAL, owner }

const change = (part: Partial<Offers>) => store.update((now) => ({ ...belongsTo(now, identityNow()), ...part }))

/** Asks the server. An answer counts only while the same person is signed in; without one, the last still holds. */
async function ask<T>(request: () => Promise<T>, take: (answer: T) => Partial<Offers>) {
  const same = stillSame(getToken, identityNow)
  const part = await request().then(take, () => null)
  if (part && same()) change(part)
}

/** The member rate and the opening gifts, which an order may change. */
const reloadOpening = () =>
  ask(fetchMenu, ({ app_discount_rate, opening = null }) => {
    const rate = numberOf(app_discount_rate)
    return { rate: isDiscount(rate) ? rate : null, opening }
  })

const loadPoints = () =>
  ask(fetchMyPoints, ({ points, points_value: value }) => ({
    points: value
      ? {
          balance: numberOf(points) ?? 0,
          cents: numberOf(value.point_cents) || 100,
          cap: numberOf(value.cap_ratio) || 0.5,
        }
      : null,
  }))

/** Everything afresh: at each visit to the cart, at a sign-in there, and when a sum has moved. Never rejects. */
export async function loadOffers(): Promise<void> {
  const forAll = [reloadOpening(), ask(fetchOrderPaymentAvailability, (availability) => ({ availability }))]
  const forMembers = () => [loadPoints(), ask(getWeeklyCoupon, (coupon) => ({ coupon }))]
  await Promise.all([...forAll, ...(auth.getSnapshot().user ? forMembers() : [])])
}

/** What is known already shows at once; the server's answers seldom change it. */
function offersTo(user: User | null, known: Known): Offers {
  const { rate = getMenuRate(), opening = user?.opening ?? null, ...offers } = belongsTo(known, identityOf(user))
  return { ...offers, rate, opening }
}

export const presentOffers = (): Offers => offersTo(auth.getSnapshot().user, store.getSnapshot())

export function useOffers(): Offers {
  const user = useAuth((state) => state.user)
  return offersTo(user, useStore(store))
}
