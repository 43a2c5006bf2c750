import { randomPart, timePart } from '@/lib/ids'
import { within } from '@/lib/pause'
import { encode, type RequestOptions, req, sent } from './request'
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

/** A reply may trickle in for as long as it likes. After this time a request about a basket or its order counts as lost. */
export const LOST_AFTER_MS = 20_000

const ask = (path: string, options?: RequestOptions) => within(LOST_AFTER_MS, req<CartReply>(path, options))

const run = randomPart() + timePart()
let changes = 0

/**
 * The number of a change, which its repeat keeps. The server makes none that is not newer than the last: a tap that
 * arrives after the order would bring its dish back.
 */
export const nextChange = () => ++changes

const change = (path: string, number: number, fields: object = {}) =>
  ask(path, sent('POST', { cid: getClientId(), ...fields, run, change: number }))

// A guest's basket belongs to the install, a member's to the account.

export const fetchCart = () => ask(`/api/cart?cid=${encode(getClientId())}`)

/** Sets the quantity of one dish. Refused with status 409 when the dish clashes with what the user can't or won't eat. */
export const pushCartQty = (id: string, qty: number, number = nextChange()) => change('/api/cart', number, { id, qty })

export const clearCartSrv = (number = nextChange()) => change('/api/cart/clear', number)
