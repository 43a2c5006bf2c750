import { basketGot } from '@/companion/butler/cartGuard'
import { petText } from '@/companion/mascot/activity'
import { mayAskToPay } from '@/companion/safety/askToPay'
import { type CartLine, cart } from '@/services/ordering/cart'
import type { Scene } from './scene'

/** Offers to pay when the basket grows, also while the screen is covered. Gives the function that stops it. */
export function watchBasket({ state, tell, talk }: Scene): () => void {
  let seen: CartLine[] = []
  let touchedAt = cart.touchedAt()

  function look() {
    const { lines } = cart.getSnapshot()
    if (lines === seen) return
    const basketLine = petText(basketGot(seen, lines))
    // A basket that was only read from the server was filled earlier: 豆卷 must not say that it just did so.
    const justAdded = cart.touchedAt() !== touchedAt
    seen = lines
    touchedAt = cart.touchedAt()

    if (!lines.length) {
      talk.pendingBasketLine = ''
      return state.change({ basketLine: '' })
    }
    if (!basketLine || !mayAskToPay()) return
    state.change({ basketLine })
    if (!justAdded || talk.isSilenced || tell.keepsText()) return
    if (['speaking', 'thinking'].includes(state.phase())) talk.pendingBasketLine = basketLine
    else tell.sayLocal({ shown: basketLine })
  }

  look()
  return cart.subscribe(look)
}
