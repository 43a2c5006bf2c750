import { useSyncExternalStore } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { ActionEnvelope } from '@/api/companion'
import { getMenuRate, onMenu } from '@/api/menu'
import { Icon } from '@/components/basic/Icon'
import { food } from '@/constants/foodStyles'
import { colors } from '@/constants/theme'
import { fieldsOf } from '@/lib/shape'
import { useAuth } from '@/services/account/auth'
import { type CartState, useCart } from '@/services/ordering/cart'
import { deliveryIn, deliveryInfoOf } from '@/services/ordering/cartItems'
import { ActionButton } from '../common/ActionButton'
import { cardStyles, QUIET_INK } from '../common/cardStyles'
import type { CardProps } from '../common/cta'
import { SummaryCard } from '../common/SummaryCard'
import { basketOf, deliverySummary, type ItemRow, orderSummary } from './ordering'

// None of these changes the cart, the order or an address: their buttons open the page where the user does.

function ItemRows({ items }: { items: ItemRow[] }) {
  if (!items.length) return null
  return (
    <View style={[cardStyles.ruled, styles.items]}>
      {items.map(({ key, name, qty, amount }) => (
        <View key={key} style={styles.row}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <Text style={styles.qty}>×{qty}</Text>
          {amount !== '' && <Text style={styles.amount}>{amount}</Text>}
        </View>
      ))}
    </View>
  )
}

export function CartCard({ action, onNavigate }: CardProps) {
  const checkout = action.type === 'checkout.open'
  const isMember = useAuth(({ user }) => Boolean(user))
  const menuRate = useSyncExternalStore(onMenu, getMenuRate)
  const basket = basketOf(fieldsOf(action.payload), checkout, isMember ? menuRate : null)
  return (
    <View style={[cardStyles.frame, checkout ? cardStyles.warm : cardStyles.soft]}>
      <Text style={cardStyles.title}>{basket.title}</Text>
      <ItemRows items={basket.items} />
      <View style={[cardStyles.ruled, styles.row]}>
        <Text style={styles.totalLabel}>{basket.totalLabel}</Text>
        <Text style={styles.total}>{basket.total}</Text>
      </View>
      <ActionButton intent={basket.intent} tone={checkout ? 'green' : 'gold'} onNavigate={onNavigate} />
      {checkout && <Text style={styles.promise}>付款或提交订单前，还会请你最后确认一次。</Text>}
    </View>
  )
}

export function OrderCard({ action, onNavigate }: CardProps) {
  const { items, ...summary } = orderSummary(fieldsOf(action.payload))
  return (
    <SummaryCard {...summary} onNavigate={onNavigate}>
      <ItemRows items={items} />
    </SummaryCard>
  )
}

/** An address card comes with each bill. Once the guest has confirmed an address, there is nothing left to check. */
export const isToCheck = ({ action_id, payload }: ActionEnvelope, { saidDelivery, cards }: CartState): boolean =>
  (saidDelivery !== null && cards.at(-1) === action_id) || !deliveryInfoOf(deliveryIn(fieldsOf(payload)))

export function DeliveryCard({ action, onNavigate }: CardProps) {
  const isShown = useCart((cart) => isToCheck(action, cart))
  if (!isShown) return null
  // Its sign, ⌖, comes from the icons: many phones have no font for it.
  const icon = <Icon name="crosshairs" size={19} color={food.goldInk} />
  return <SummaryCard {...deliverySummary(fieldsOf(action.payload))} icon={icon} onNavigate={onNavigate} />
}

const styles = StyleSheet.create({
  items: { gap: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flex: 1, color: colors.white, fontSize: 14, lineHeight: 20 },
  qty: { flexShrink: 0, color: QUIET_INK, fontSize: 13, fontVariant: ['tabular-nums'] },
  amount: {
    minWidth: 34,
    color: colors.white,
    fontSize: 14,
    fontWeight: '600',
    fontVariant: ['tabular-nums'],
    textAlign: 'right',
  },
  totalLabel: { flexShrink: 0, color: colors.white, fontSize: 14, fontWeight: '600' },
  total: { flex: 1, minWidth: 0, color: colors.white, fontSize: 19, fontWeight: '800', textAlign: 'right' },
  promise: { color: QUIET_INK, fontSize: 11, lineHeight: 16, textAlign: 'center' },
})
