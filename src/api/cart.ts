import { encode, req, sent } from './request'
import { getClientId } from './server'

/** One dish of a basket. A line that the server sent may carry more, such as its price in yuan. */
export interface CartLine {
  id: string
  name: string
  emoji: string
  qty: number
  price?: number | null
}

export interface CartReply {
  items?: CartLine[]
}

// A guest's basket belongs to the install, a member's to the account.

export const fetchCart = () => req<CartReply>(`/api/cart?cid=${encode(getClientId())}`)

/** Sets the quantity of one dish. Refused with status 409 when the dish clashes with what the user can't or won't eat. */
export const pushCartQty = (id: string, qty: number) =>
  req<CartReply>('/api/cart', sent('POST', { cid: getClientId(), id, qty }))

export const clearCartSrv = () => req<CartReply>('/api/cart/clear', sent('POST', { cid: getClientId() }))
