import { type NavigationProp, StackActions, useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useEffect, useRef, useState } from 'react'
import { createOrder, fetchOrderByKey } from '@/api/orders'
import { currentToken } from '@/api/server'
import { useStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import { auth, useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { cart } from '@/services/ordering/cart'
import { createCartOrderFlow, type OrderFlowState } from '@/services/ordering/checkout/orderFlow'
import type { CheckoutSnapshot } from '@/services/ordering/checkout/payload'
import { pendingOrders } from '@/services/ordering/checkout/pendingOrders'
import { savedOpts } from '@/services/ordering/dishes'
import { loadOffers, reloadOpening } from './offers'

/** The order flow of this screen: what it does with the app, and when the screen comes and goes. */
export function useOrderFlow(
  checkout: CheckoutSnapshot,
  showPartySize: () => void,
): OrderFlowState & { submit: () => void } {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const userId = useAuth(({ user }) => user?.id)
  const latest = useRef({ checkout, showPartySize })
  const reading = useRef(Promise.resolve())
  useEffect(() => {
    latest.current = { checkout, showPartySize }
  })

  const [flow] = useState(() =>
    createCartOrderFlow({
      records: pendingOrders,
      user: () => auth.getSnapshot().user,
      token: () => currentToken() ?? '',
      checkout: () => latest.current.checkout,
      savedOpts,
      cart: {
        lines: () => cart.getSnapshot().lines,
        touchedAt: cart.touchedAt,
        clear: cart.clear,
        loaded: () => reading.current,
      },
      createOrder,
      fetchOrderByKey,
      ask: dialogs.show,
      showPartySize: () => latest.current.showPartySize(),
      openDelivery: (mode) =>
        navigation.navigate('Delivery', { returnTo: 'Cart', mode: mode === 'shipping' ? 'shipping' : 'delivery' }),
      openRegister: () => navigation.navigate('Register'),
      openPickup: (order) => navigation.navigate('Pickup', { order: { ...order } }),
      landOnPickup: (order, autoPay) => navigation.dispatch(StackActions.replace('Pickup', { order, autoPay })),
      reloadOpening: () => void reloadOpening(),
    }),
  )

  useFocusEffect(
    useCallback(() => {
      reading.current = cart.hydrate()
    }, []),
  )
  // Someone who signs in or out here begins a visit of their own.
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: as above
    useCallback(() => {
      flow.focus()
      loadOffers()
      return flow.blur
    }, [flow, userId]),
  )

  return { ...useStore(flow), submit: () => void flow.submit() }
}
