import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useReducer, useRef, useState } from 'react'
import { ActivityIndicator, Image, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { lockerQrSource } from '@/api/addresses'
import type { LockerInfo, OrderRecord } from '@/api/orders'
import { easeInOut, repeat, to, useAnimatedValue } from '@/components/basic/animation'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { yuanOfCents } from '@/lib/money'
import { useSeen } from '@/lib/useSeen'
import { haptics } from '@/platform/haptics'
import { keepAwake } from '@/platform/keepAwake'
import { goHome, type RouteParams } from '@/services/navigation'
import { orderWatch, useOrderWatch } from '@/services/ordering/orderWatch'
import { PROVIDER_NAMES } from '@/services/ordering/payment'
import { providerOf } from '@/services/ordering/trackedOrder'
import { LedBox } from './LedBox'
import { boardLine, dishesLine, kindOf, lockerLine, stageIndexOf } from './stages'
import { Timeline } from './Timeline'
import { TrackBox } from './TrackBox'
import { useDeliveryTrack, useLocker, useTrackedOrder } from './useOrderNews'
import { usePayment } from './usePayment'

const PULSE_MS = 800
const ALIPAY_BLUE = '#1677FF'
/** Room for the buttons that float over the end of the page. */
const BELOW = 150
/** In a lower window the locker's code doesn't fit between the board and the buttons; large text needs more. */
const leastHeight = (fontScale: number) => 500 + 100 * fontScale

/** The order that is followed. It stays on the screen when the watch has let it go or shows the next. */
function useWatchedOrder(): OrderRecord | null {
  const active = useOrderWatch((state) => state.active)
  const [first, setFirst] = useState(active)
  if (active && !first) setFirst(active)
  return first
}

/** A navigation to the shown screen may bring another order, which starts afresh. */
export function PickupScreen() {
  const { order = {}, autoPay = false } = useRoute<RouteProp<RouteParams, 'Pickup'>>().params ?? {}
  const watched = useWatchedOrder()
  const record: OrderRecord = order.id || order.pickup_no ? order : (watched ?? {})
  return <Pickup key={record.id ?? ''} given={record} autoPay={autoPay} />
}

function Pickup({ given, autoPay }: { given: OrderRecord; autoPay: boolean }) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const insets = useSafeAreaInsets()
  const { height, fontScale } = useWindowDimensions()
  const isLow = height < leastHeight(fontScale)
  const pulse = useAnimatedValue(1)
  const { order, ahead, hasLapsed } = useTrackedOrder(given)
  const kind = kindOf(order)
  const locker = useLocker(order)
  const { payState, startPay } = usePayment(given, autoPay, hasLapsed)
  const [finishing, setFinishing] = useState(false)

  useEffect(() => repeat(to(pulse, 0.55, PULSE_MS, easeInOut), to(pulse, 1, PULSE_MS, easeInOut)), [pulse])
  useEffect(() => keepAwake.hold(), [])

  const provider = providerOf(given)
  const amount = yuanOfCents(given.amount_cents ?? 0)
  const known = Boolean(order.id || order.pickup_no)
  const stage = known ? stageIndexOf(order.status) : -1
  const cancelled = order.status === 'cancelled'
  const paid = payState !== 'none' && (payState === 'paid' || order.payment_status === 'paid')
  // The kitchen begins only after the payment: an order that it works on is paid, even if no payment was reported.
  const unpaid = payState !== 'none' && !paid && !cancelled && stage <= 0
  // Asked for as soon as the order is paid. Before that there is no rider to follow.
  const track = useDeliveryTrack(order.id, kind === 'delivery' && !unpaid)
  const howToOpen = lockerLine(locker)

  // Where 立即付款 stood, the step that ends the order appears, also by itself: a payment may begin and end while a finger
  // is on its way. A tap that was meant for the one must not do the other.
  const canFinish = !useSeen(unpaid)

  const finish = () => {
    if (finishing) return
    setFinishing(true)
    haptics.stop()
    orderWatch.dismiss(order.id)
    goHome(navigation)
  }

  const board = (
    <LedBox
      pickupNo={order.pickup_no}
      line={boardLine(order, ahead, locker)}
      stageIndex={stage}
      calling={order.status === 'ready'}
      pulse={pulse}
    />
  )
  const buttons = (
    <>
      {!cancelled && stage < 2 && <Floating label="🐫 等餐别闲着 · 跟豆卷聊两句" onPress={() => goHome(navigation)} />}
      {!cancelled && stage >= 2 && (
        <Floating
          label="📸 晒单赚积分 · 一键生成海报发朋友圈"
          onPress={() => navigation.navigate('SharePoster', { order: { ...order } })}
        />
      )}
      <Pressable accessibilityRole="button" hitSlop={6} onPress={() => goHome(navigation)} style={styles.home}>
        <Text style={styles.homeText}>回首页找岚禾聊天 ›</Text>
      </Pressable>
    </>
  )

  return (
    <View style={styles.screen}>
      {!isLow && <View style={styles.board}>{board}</View>}
      <ScrollView contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + (isLow ? 4 : BELOW) }]}>
        {isLow && board}
        {track && !cancelled && <TrackBox orderId={order.id} track={track} />}
        {locker?.url ? (
          <View style={[styles.card, styles.locker]}>
            <Text style={styles.lockerText}>亮这个二维码，对柜子屏幕下面亮灯处扫</Text>
            <View style={styles.qr}>
              <LockerCode locker={locker} url={locker.url} />
            </View>
            <Text style={styles.lockerText}>{`扫不上：${howToOpen}`}</Text>
          </View>
        ) : null}
        <Timeline
          kind={kind}
          reached={cancelled || unpaid ? -1 : stage}
          awaitingPayment={unpaid}
          lockerLine={howToOpen}
          canFinish={canFinish}
          finishing={finishing}
          onFinish={finish}
        />
        {provider && paid && !cancelled && (
          <Text style={styles.paid}>{`✓ ${PROVIDER_NAMES[provider].short}已付款 ¥${amount}`}</Text>
        )}
        {provider && unpaid && (
          <Pressable
            accessibilityRole="button"
            disabled={payState === 'paying'}
            onPress={startPay}
            style={({ pressed }) => [
              styles.pay,
              { backgroundColor: provider === 'alipay' ? ALIPAY_BLUE : colors.success },
              (pressed || payState === 'paying') && styles.dimmed,
            ]}
          >
            {payState === 'paying' ? (
              <ActivityIndicator accessibilityLabel="付款中" color={food.onBasket} />
            ) : (
              <Text style={styles.payText}>{`立即付款 · ${PROVIDER_NAMES[provider].short} ¥${amount}`}</Text>
            )}
          </Pressable>
        )}
        <Text style={styles.dishes}>{dishesLine(order)}</Text>
        {isLow && <View style={styles.buttons}>{buttons}</View>}
      </ScrollView>
      {!isLow && <View style={[styles.buttons, styles.floating, { paddingBottom: insets.bottom + 4 }]}>{buttons}</View>}
    </View>
  )
}

/** A picture that failed to load stays blank for good, so each news of the locker brings a new one until it is there. */
function LockerCode({ locker, url }: { locker: LockerInfo; url: string }) {
  const [tries, tryAgain] = useReducer((count: number) => count + 1, 0)
  const hasFailed = useRef(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each news
  useEffect(() => {
    if (hasFailed.current) tryAgain()
    hasFailed.current = false
  }, [locker])
  return (
    <Image
      key={tries}
      accessibilityLabel="取餐柜二维码"
      source={lockerQrSource(url)}
      onError={() => {
        hasFailed.current = true
      }}
      style={styles.qrPicture}
    />
  )
}

function Floating({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      <Text numberOfLines={1} style={styles.buttonText}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.darkBg },
  board: { margin: 16, marginBottom: 4 },
  content: { gap: 12, padding: 16, paddingTop: 12 },
  card: { padding: 16, borderRadius: radii.lg, backgroundColor: colors.panel },
  locker: { alignItems: 'center', gap: 12 },
  lockerText: { color: colors.white, fontSize: 14, lineHeight: 21, textAlign: 'center' },
  qr: { padding: 8, borderRadius: radii.sm, backgroundColor: '#FFFFFF' },
  qrPicture: { width: 220, height: 220 },
  paid: { color: colors.success, fontSize: 15, fontWeight: '700', textAlign: 'center' },
  pay: { alignItems: 'center', justifyContent: 'center', minHeight: 54, borderRadius: 27 },
  dimmed: { opacity: 0.6 },
  payText: { color: '#FFFFFF', fontSize: 17, fontWeight: '700' },
  dishes: { paddingHorizontal: 4, color: colors.muted, fontSize: 14, lineHeight: 22 },
  buttons: { alignItems: 'center' },
  floating: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingTop: 10,
    paddingHorizontal: 16,
    backgroundColor: colors.darkBg,
  },
  button: {
    alignSelf: 'stretch',
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 50,
    paddingHorizontal: 12,
    borderRadius: 25,
    backgroundColor: food.basket,
    boxShadow: '0 4px 12px rgba(0,0,0,0.16)',
  },
  pressed: { opacity: 0.85 },
  buttonText: { color: food.onBasket, fontSize: 15, fontWeight: '700' },
  home: { paddingHorizontal: 16, paddingVertical: 10 },
  homeText: { color: colors.muted, fontSize: 14 },
})
