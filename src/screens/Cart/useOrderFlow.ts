import { type NavigationProp, StackActions, useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useEffect, useReducer, useRef, useState } from 'react'
import { createOrder, fetchOrderByKey, type OrderRecord } from '@/api/orders'
import { currentToken } from '@/api/server'
import { screenSeen } from '@/components/basic/screenSeen'
import { keepTrying } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import { useStore } from '@/lib/store'
import { appStates } from '@/platform/appStates'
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

/**
 * Hands the order to the watch, which reminds of it, even if the guest has left this screen by then. On this screen an
 * unpaid order is left to the flow: it may be passed over for a new one, and nobody is to pay it then.
 */
async function followed<T>(
  asked: Promise<T>,
  orderIn: (answer: T) => OrderRecord | null | undefined,
  onScreen: () => boolean,
): Promise<T> {
  const same = stillSame(currentToken)
  const answer = await asked
  const order = orderIn(answer)
  if (order && same() && !(isUnpaid(order) && onScreen())) orderWatch.offer(order)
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
      createOrder: (order) => followed(createOrder(order), (made) => made, navigation.isFocused),
      fetchOrderByKey: (key) => followed(fetchOrderByKey(key), ({ order }) => order, navigation.isFocused),
      follow: orderWatch.offer,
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

  // Coming back to the app counts as a new visit: the basket may have been ordered on another phone meanwhile.
  const [returns, countReturn] = useReducer((count: number) => count + 1, 0)
  useEffect(() => appStates.onChange((now) => now === 'active' && countReturn()), [])
  // A basket that no network brought would look empty.
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: as above
    useCallback(
      () => keepTrying(() => (reading.current = cart.hydrate()), screenSeen(navigation)),
      [navigation, returns],
    ),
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
