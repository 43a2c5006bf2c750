import { onAccountDeleted } from '@/services/account/auth'
import { forgetBook } from './addressBook'
import { cart } from './cart'
import { orderWatch } from './orderWatch'

/** Lets the address book, the delivery details and the followed order go with their account. */
export function forgetOrderingWithAccount(): void {
  onAccountDeleted((owner) => Promise.all([forgetBook(owner), cart.forget(owner), orderWatch.forget(owner)]))
}
