import { type NavigationProp, StackActions, useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useEffect, useRef, useState } from 'react'
import { createOrder, fetchOrderByKey, type OrderRecord } from '@/api/orders'
import { currentToken } from '@/api/server'
import { screenSeen } from '@/components/basic/screenSeen'
import { keepTrying } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import { useStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import { auth, useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { cart } from '@/services/ordering/cart'
import { createCartOrderFlow, type OrderFlowState } from '@/services/ordering/checkout/orderFlow'
import type { CheckoutSnapshot } from '@/services/ordering/checkout/payload'
import { pendingOrders } from '@/services/ordering/checkout/pendingOrders'
import { savedOpts } from '@/services/ordering/dishes'
import { orderWatch } from '@/services/ordering/orderWatch'
import { isUnpaid } from '@/services/ordering/trackedOrder'
import { loadOffers, presentOffers } from './offers'

/** Hands the order to the watch that tells when it is ready, even if the guest has left this screen by then. */
async function followed<T>(asked: Promise<T>, orderIn: (answer: T) => OrderRecord | null | undefined): Promise<T> {
  const same = stillSame(currentToken)
  const answer = await asked
  const order = orderIn(answer)
  if (order && !isUnpaid(order) && same()) orderWatch.offer(order)
  return answer
}

/** The order flow of this screen: what it does with the app, and when the screen comes and goes. */
export function useOrderFlow(
  checkout: () => CheckoutSnapshot,
  showPartySize: () => void,
): OrderFlowState & { submit: () => void } {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const userId = useAuth(({ user }) => user?.id)
  const latest = useRef({ checkout, showPartySize })
  const reading = useRef<Promise<unknown>>(Promise.resolve())
  useEffect(() => {
    latest.current = { checkout, showPartySize }
  })

  const [flow] = useState(() =>
    createCartOrderFlow({
      records: pendingOrders,
      user: () => auth.getSnapshot().user,
      token: () => currentToken() ?? '',
      checkout: () => latest.current.checkout(),
      loadWaysToPay: loadOffers,
      savedOpts,
      cart: {
        lines: () => cart.getSnapshot().lines,
        touchedAt: cart.touchedAt,
        clear: cart.clear,
        loaded: () => reading.current,
      },
      createOrder: (order) => followed(createOrder(order), (made) => made),
      fetchOrderByKey: (key) => followed(fetchOrderByKey(key), ({ order }) => order),
      ask: dialogs.show,
      showPartySize: () => latest.current.showPartySize(),
      openDelivery: (mode) =>
        navigation.navigate('Delivery', { returnTo: 'Cart', mode: mode === 'shipping' ? 'shipping' : 'delivery' }),
      openRegister: () => navigation.navigate('Register'),
      openPickup: (order) => navigation.navigate('Pickup', { order: { ...order } }),
      landOnPickup: (order, autoPay) => navigation.dispatch(StackActions.replace('Pickup', { order, autoPay })),
      reloadOpening: () => {
        void loadOffers()
        // Its lines bring the prices of the dishes.
        void cart.hydrate()
      },
    }),
  )

  // A basket that no network brought would look empty.
  useFocusEffect(
    useCallback(() => keepTrying(() => (reading.current = cart.hydrate()), screenSeen(navigation)), [navigation]),
  )
  // Signing in or out on this screen counts as a new visit.
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: as above
    useCallback(() => {
      flow.focus()
      // Without a network the ways to pay are missing. They show as soon as there is one.
      const stop = keepTrying(async () => {
        await loadOffers()
        return presentOffers().availability !== null
      }, screenSeen(navigation))
      return () => {
        stop()
        flow.blur()
      }
    }, [flow, userId, navigation]),
  )

  return { ...useStore(flow), submit: () => void flow.submit() }
}
