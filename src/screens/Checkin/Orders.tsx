/*
 * Shows one of four things, tested in this order: a request to sign in, a spinner, a line saying
 * why the list is empty, or the orders as radio buttons. Choosing one passes the whole order to
 * the check-in store, and its id comes back as the mark on the chosen row.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { ActivityIndicator, StyleSheet, Text } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { ReviewButton } from '@/components/reviews/ReviewButton'
import { RV } from '@/components/reviews/reviewStyles'
import { radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { words } from './Box'
import type { Checkin } from './checkin'
import { noOrdersLine, orderLine } from './checkinLines'

/** The orders to choose from, or why there are none. */
export function Orders({ checkin }: { checkin: Checkin }) {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  const user = useAuth((state) => state.user)
  const orders = useStore(checkin, (state) => state.orders)
  const error = useStore(checkin, (state) => state.ordersError)
  const lapsed = useStore(checkin, (state) => state.lapsed)
  // Rows are compared by id, so the mark survives if the list is loaded again as new objects.
  const chosenId = useStore(checkin, (state) => state.chosen?.id)
  const sending = useStore(checkin, (state) => state.sending)

  // Has to come first: a guest who is not signed in is not left with a spinner, and noOrdersLine
  // below can count on a user.
  if (!user) {
    return (
      <>
        <Text style={words.plain}>先用下单的手机号登录，才看得到你的单。</Text>
        <ReviewButton label="去登录" onPress={() => navigate('Register')} />
      </>
    )
  }
  // No list means still loading, whereas an empty list is an answer. An error is therefore shown
  // only once the list is there and empty. The spinner's height of 66 equals an order with one
  // line of dishes: 22 + 20 of text, 20 of padding and 4 of border.
  if (!orders) return <ActivityIndicator accessibilityLabel="正在加载" color={RV.pine} style={styles.spinner} />
  if (!orders.length) {
    // Signing in is offered only when there is an error and the session has lapsed; any other
    // empty list leads to the menu.
    return (
      <>
        <Text style={words.plain}>{error || noOrdersLine(user)}</Text>
        {error && lapsed ? (
          <ReviewButton label="去登录" onPress={() => navigate('Register')} />
        ) : (
          <ReviewButton label="去点一单" onPress={() => navigate('Menu')} />
        )}
      </>
    )
  }
  // The rows go straight into the surrounding Box, whose gap spaces them. They are disabled while
  // sending, so the order can't change under a review on its way.
  return orders.map((order) => (
    <Pressable
      key={order.id}
      accessibilityRole="radio"
      aria-checked={order.id === chosenId}
      disabled={sending}
      onPress={() => checkin.choose(order)}
      style={[styles.order, order.id === chosenId && styles.chosen, sending && styles.dimmed]}
    >
      <Text style={words.plain}>
        <Text style={styles.kind}>{order.kind}</Text>
        {orderLine(order)}
      </Text>
      <Text numberOfLines={2} style={words.small}>
        {order.dishes.join('、')}
      </Text>
    </Pressable>
  ))
}

/**
 * The border is 2 wide whether chosen or not, so choosing changes its colour and moves nothing.
 */
const styles = StyleSheet.create({
  spinner: { height: 66 },
  order: { paddingHorizontal: 12, paddingVertical: 10, borderRadius: radii.md, borderWidth: 2, borderColor: RV.line },
  chosen: { borderColor: RV.pine },
  dimmed: { opacity: 0.4 },
  kind: { fontWeight: '800' },
})
