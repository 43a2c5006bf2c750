import type { CreateOrder, OrderRecord } from '@/api/orders'
import type { DineMode } from '@/constants/dineMode'
import type { DialogButton } from '@/platform/contract'
import type { User } from '@/services/account/auth'
import type { CheckoutSnapshot } from './payload'
import type { PendingOrders } from './pendingOrders'

export interface Dialog {
  title: string
  message: string
  buttons?: DialogButton[]
}

/** All that the order flow reads and does. */
export interface CheckoutEffects {
  records: PendingOrders
  user(): Pick<User, 'id'> | null
  /** The sign-in token, or "". */
  token(): string
  checkout(): CheckoutSnapshot
  /** Resolves when the checkout knows the ways to pay, or they can't be had. */
  loadWaysToPay(): Promise<unknown>
  savedOpts(dishId: string): Record<string, string> | null
  cart: {
    lines(): { id: string; qty: number }[]
    touchedAt(): number
    clear(): void
    /** Resolves when the basket has been read from the server, or can't be. */
    loaded(): Promise<unknown>
  }
  createOrder(order: CreateOrder): Promise<OrderRecord>
  fetchOrderByKey(key: string): Promise<{ found?: boolean; order?: OrderRecord | null }>
  /** From now on the app reminds of the order: first that it is to be paid, then that it is ready. */
  follow(order: OrderRecord): void
  /** Resolves to the index of the button pressed, -1 for none. */
  ask(dialog: Dialog): Promise<number>
  /** Brings the choice of how many will eat into view. */
  showPartySize(): void
  openDelivery(mode: DineMode): void
  openRegister(): void
  openPickup(order: OrderRecord): void
  /** The pickup screen takes the cart's place. */
  landOnPickup(order: OrderRecord, autoPay: boolean): void
  /** Prices have moved: the cart's sums are worked out afresh. */
  reloadOpening(): void
}

/** One press of the button, or one look for an earlier order, on behalf of whoever was signed in when it began. */
export interface Errand {
  effects: CheckoutEffects
  owner: string
  ownerToken: string
  /** The same person still looks at the same screen. Nothing is shown or sent without that. */
  here(): boolean
}

export function tell({ effects, here }: Errand, dialog: Dialog): void {
  if (here()) void effects.ask(dialog)
}
