import type { CheckoutSnapshot } from './payload'

/** A member's choices on the cart screen, against which nothing speaks. */
export const TAKEN_AWAY: Omit<CheckoutSnapshot, 'lines' | 'payable'> = {
  dineMode: 'takeout',
  partySize: null,
  reserveAt: '',
  noteText: '',
  deliveryInfo: null,
  paymentMethod: 'alipay',
  allFree: false,
  usingPoints: false,
  waysKnown: true,
  onlineOk: true,
}
