import { dayKey, dayStart } from '@/companion/coach/rules/units'
import type { Cart } from '../../ordering/carts'
import { keptFor } from '../../world'
import type { Asked } from '../reply'

// The phone's summary tells only of today's meals. For the week's card the server keeps the days on which it
// learnt of one: the dates alone, nothing of what was eaten.

const DAYS_BACK = [0, 1, 2, 3, 4, 5, 6]

/** The days belong to whoever owns the basket. */
const daysOf = keptFor<Cart, Set<string>>(() => new Set())

export const noteMealDay = ({ cart, phone }: Asked): void => void daysOf(cart).add(dayKey(phone.now.getTime()))

/** A summary also knows of meals that were logged or removed on the phone itself. */
export function noteMeals(asked: Asked): void {
  const { cart, phone } = asked
  if (phone.body?.todayKcal) noteMealDay(asked)
  else if (phone.body?.todayKcal === 0) daysOf(cart).delete(dayKey(phone.now.getTime()))
}

export const mealDaysOfWeek = ({ cart, phone }: Asked): number =>
  DAYS_BACK.filter((back) => daysOf(cart).has(dayKey(dayStart(phone.now.getTime(), -back)))).length
