import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useRef, useState } from 'react'
import { ScrollView, StyleSheet, Text } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { Pressable } from '@/components/basic/Pressable'
import { useFieldInSight } from '@/components/basic/useFieldInSight'
import { useOnePress } from '@/components/basic/useOnePress'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useSeen } from '@/lib/useSeen'
import { auth, type User, useAuth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import type { RouteParams } from '@/services/navigation'
import { useCart } from '@/services/ordering/cart'
import { AWAITING_PAYMENT } from '@/services/ordering/orderWords'
import { invite } from './account'
import { CouponCard, GuestCard, MemberCard } from './Cards'
import type { OrderLine } from './lines'
import { profileOf } from './profile'
import { Row, rowStyles, Section } from './Rows'
import { Settings } from './Settings'

export function ProfileScreen() {
  const user = useAuth((state) => state.user)
  return <OwnPage key={identityOf(user)} user={user} />
}

function OwnPage({ user }: { user: User | null }) {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  const { bottom } = useSafeAreaInsets()
  const page = useRef<ScrollView>(null)
  const fieldInSight = useFieldInSight(page)
  const [profile] = useState(() => profileOf(user))
  const { perks, balance, orders, ordersFailed, coupon } = useStore(profile)
  const dishes = useCart((cart) => cart.lines.length)
  // New orders push the rows below them away from under a finger, which would then pay for a meal.
  const newest = orders?.[0]?.id
  const haveMoved = useSeen(newest) !== newest

  useFocusEffect(
    useCallback(() => {
      void profile.load()
      // Points also come while the member does nothing, as when a friend registers.
      void auth.refreshMe()
    }, [profile]),
  )

  return (
    <KeyboardSafeView>
      <ScrollView
        ref={page}
        {...fieldInSight}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.content, { paddingBottom: bottom + 24 }]}
      >
        {user ? (
          <MemberCard user={user} perks={perks} balance={balance} onBalance={() => navigate('MemberCard')} />
        ) : (
          <GuestCard perks={perks} onRegister={() => navigate('Register')} />
        )}
        <Section>
          <Row label="🧺 购物车" onPress={() => navigate('Cart')}>
            <Text style={dishes > 0 ? styles.badge : styles.muted}>{dishes > 0 ? `${dishes} 样` : '空'}</Text>
          </Row>
        </Section>
        <Section title="我的订单">
          {ordersFailed && <OrdersMissing tryAgain={profile.load} />}
          {!ordersFailed && !orders?.length && (
            <Text style={[styles.muted, styles.noOrders]}>
              {!user ? '留个手机号，订单就记在这里。' : orders ? '还没有订单，去让岚禾整点好吃的。' : '正在查你的订单…'}
            </Text>
          )}
          {orders?.map((order) => (
            <Order key={order.id} {...order} haveMoved={haveMoved} />
          ))}
        </Section>
        {coupon && <CouponCard {...coupon} />}
        {user && <Invitation user={user} />}
        <Settings user={user} profile={profile} />
      </ScrollView>
    </KeyboardSafeView>
  )
}

/** Whoever comes to see whether an order was placed must not read that there is none, while nobody knows. */
function OrdersMissing({ tryAgain }: { tryAgain(): Promise<void> }) {
  const [busy, press] = useOnePress()
  return (
    <Pressable accessibilityRole="button" aria-busy={busy} onPress={() => press(tryAgain)} style={busy && styles.faded}>
      <Text style={[styles.muted, styles.noOrders]}>订单暂时拉不到，点一下再试。</Text>
    </Pressable>
  )
}

/** Until it is over, it leads to where it is paid and fetched. */
function Order({ pickupNo, text, status, open, haveMoved }: OrderLine & { haveMoved: boolean }) {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  return (
    <Pressable
      accessibilityRole={open ? 'button' : undefined}
      disabled={!open || haveMoved}
      onPress={() => open && navigate('Pickup', { order: open })}
      style={({ pressed }) => [rowStyles.row, pressed && styles.faded]}
    >
      <Text style={styles.number}>{pickupNo}</Text>
      <Text numberOfLines={1} style={[rowStyles.words, styles.dishes]}>
        {text}
      </Text>
      <Text style={[styles.status, status === AWAITING_PAYMENT && styles.toPay]}>{status}</Text>
      {open && (
        <Text aria-hidden style={rowStyles.arrow}>
          ›
        </Text>
      )}
    </Pressable>
  )
}

function Invitation({ user }: { user: User }) {
  const [busy, press] = useOnePress()
  return (
    <Pressable
      accessibilityRole="button"
      aria-busy={busy}
      onPress={() => press(() => invite(user))}
      style={({ pressed }) => [styles.invitation, (pressed || busy) && styles.faded]}
    >
      <Text style={styles.invitationText}>🎁 转发给朋友 · 朋友注册你得积分，1 积分 = 1 元</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  content: { gap: 10, padding: 16 },
  muted: { color: colors.muted, fontSize: 14, lineHeight: 20 },
  badge: {
    overflow: 'hidden',
    paddingHorizontal: 10,
    borderRadius: 12,
    backgroundColor: colors.gold,
    color: colors.white,
    fontSize: 13,
    lineHeight: 24,
    fontWeight: '700',
  },
  noOrders: { padding: 16 },
  number: { color: colors.white, fontSize: 16, fontWeight: '800' },
  dishes: { color: colors.white, fontSize: 14 },
  status: { color: colors.muted, fontSize: 13 },
  toPay: { color: food.goldInk, fontWeight: '700' },
  invitation: {
    justifyContent: 'center',
    minHeight: 52,
    padding: 8,
    borderRadius: radii.lg,
    backgroundColor: colors.gold,
  },
  faded: { opacity: 0.6 },
  invitationText: { color: colors.white, fontSize: 13, fontWeight: '700', textAlign: 'center' },
})
