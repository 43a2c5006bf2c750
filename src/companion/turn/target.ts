import { isOwnPath } from '@/lib/ownPath'
import { type Fields, fieldsOf, isFields, textOf } from '@/lib/shape'
import type { RouteName } from '@/services/navigation'
import { orderWatch } from '@/services/ordering/orderWatch'

/** A screen that may be opened, with parameters that it can bear. */
export interface Target {
  route: RouteName
  params?: Fields
}

const FACE_ALIAS = 'Camel'

/**
 * The screen that a reply or a card names, by its route alone or as `{route, params}`. null when it is
 * not among the allowed ones, or must not be opened with these parameters.
 */
export function targetOf(named: unknown, allowed: readonly RouteName[]): Target | null {
  const given = typeof named === 'string' ? { route: named } : fieldsOf(named)
  const name = given.route === FACE_ALIAS ? 'DoujuanFace' : given.route
  const route = allowed.find((known) => known === name)
  if (!route) return null

  const params = isFields(given.params) ? given.params : undefined
  if (route === 'Legal' && params?.path !== undefined && !isOwnPath(textOf(params.path))) return null
  // Without an order to follow the screen would be empty.
  if (route === 'Pickup' && !fieldsOf(params?.order).id && !orderWatch.getSnapshot().active) return { route: 'Profile' }
  if (route === 'DishDetail' && !textOf(fieldsOf(params?.item).id)) return { route: 'Menu' }
  // Only the user's own press on the way there may start a payment.
  return { route, params: params?.autoPay ? { ...params, autoPay: undefined } : params }
}
