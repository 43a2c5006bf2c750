import type { CartLine } from '@/api/cart'
import type { ActionEnvelope } from '@/api/companion'
import type { OrderRecord } from '@/api/orders'
import { type DineMode, dineModeOf } from '@/constants/dineMode'
import { type Fields, fieldsOf, isFields, listOf, textOf } from '@/lib/shape'
import { cartLinesOf, deliveryIn } from '@/services/ordering/cartItems'

// A turn's reply is shaped here, where it enters. A field of the wrong shape counts as absent.

/** What the server decided in a turn, from an end event or a whole reply. */
export interface TurnEnd {
  actions: ActionEnvelope[]
  cart: CartLine[] | null
  mode: DineMode | null
  order: OrderRecord | null
  /** Where the meal is to be brought, as the guest said it, with the id of the card that tells it. */
  delivery: Fields | null
  /** Unchecked: `targetOf` decides with the screen's own list. */
  nav: unknown
  /** The reply written anew, because the cart changed while it was told; else empty. */
  correctedReply: string
}

export interface SayEvent {
  text: string
  /** About work that is not done yet. */
  pending: boolean
  tools: unknown[]
}

function orderOf(given: unknown): OrderRecord | null {
  const fields = fieldsOf(given)
  const order = { ...fields, id: textOf(fields.id), pickup_no: textOf(fields.pickup_no) }
  return order.id || order.pickup_no ? order : null
}

export function turnEndOf(given: unknown): TurnEnd {
  const { cart, fulfillment_mode, order, nav, cart_changed_meanwhile, final_reply, ...rest } = fieldsOf(given)
  const actions = listOf(rest.actions).filter(isFields)
  const card = actions.filter(({ type }) => type === 'delivery.prefill').pop()
  return {
    actions,
    cart: Array.isArray(cart) ? cartLinesOf(cart) : null,
    mode: dineModeOf(fulfillment_mode),
    order: orderOf(order),
    delivery: card ? { ...deliveryIn(fieldsOf(card.payload)), action_id: card.action_id } : null,
    nav,
    correctedReply: cart_changed_meanwhile ? textOf(final_reply) : '',
  }
}

export function sayEventOf(given: unknown): SayEvent {
  const { text, pending, tools } = fieldsOf(given)
  return { text: textOf(text), pending: Boolean(pending), tools: listOf(tools) }
}
