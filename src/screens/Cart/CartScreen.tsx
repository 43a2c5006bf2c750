/*
 * Puts the cart together: basket, note, dining choices, bill, ways to pay and the order button.
 * The basket, the mode and the note live in the shared cart store, while party size, picked
 * provider and the wish to use points are state of this screen. On each render billWith derives
 * the sums and the payment method from these and the offers, and the children only draw the result
 * or report a choice. A press on the order button goes to useOrderFlow, which gets the checkout
 * function and can so take a snapshot when it needs one.
 */
import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { petText } from '@/companion/mascot/activity'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { useFieldInSight } from '@/components/basic/useFieldInSight'
import { DoujuanBubble } from '@/components/mascot/DoujuanBubble'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { dineModeOf } from '@/constants/dineMode'
import { colors, radii } from '@/constants/theme'
import { useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { cart, useCart } from '@/services/ordering/cart'
import type { CheckoutSnapshot, PartySize } from '@/services/ordering/checkout/payload'
import type { Provider } from '@/services/ordering/payment'
import { Bill } from './Bill'
import { CartLines } from './CartLines'
import { Dining } from './Dining'
import { OrderButton } from './OrderButton'
import { type Offers, presentOffers, useOffers } from './offers'
import { PayRows } from './PayRows'
import { partySizeOf, reserveTimeOf } from './params'
import { holdsTrial, isAllFree, sumsOf } from './sums'
import { useOrderFlow } from './useOrderFlow'
import { chosenMethod, onlineState } from './ways'

/**
 * Counted in characters by the maxLength of the text field; a note that reaches the cart store by
 * another way is not cut here.
 */
const LONGEST_NOTE = 100

export function CartScreen() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const params = useRoute<RouteProp<RouteParams, 'Cart'>>().params
  const insets = useSafeAreaInsets()
  const user = useAuth((state) => state.user)
  const { lines, count, dineMode, deliveryInfo, note } = useCart()
  const offers = useOffers()

  // Null stands for a number of guests not yet chosen, which is different from a party of one.
  const [partySize, setPartySize] = useState<PartySize | null>(null)
  // Holds only what was tapped. The method in force comes from chosenMethod, so it can still
  // settle by itself while this is null.
  const [picked, setPicked] = useState<Provider | null>(null)
  const [usePoints, setUsePoints] = useState(false)
  // Derived anew on each render and never stored, because nothing on this screen can change it. A
  // missing or malformed time becomes an empty string.
  const reserveAt = reserveTimeOf(params?.reserveAt)

  const askedMode = dineModeOf(params?.dineMode)
  // Depends on the asked mode alone, so a mode chosen by hand later is not overwritten by the old
  // route parameter.
  useEffect(() => {
    if (askedMode) cart.setDineMode(askedMode)
  }, [askedMode])
  // Runs at the first render and whenever the parameter changes. A parameter that is missing or
  // out of range sets null, so an earlier choice does not carry over to a new request.
  useEffect(() => setPartySize(partySizeOf(params?.partySize)), [params?.partySize])

  const trial = holdsTrial(lines)
  // Has to stay below the effect for the asked mode, since effects run in order. If a link asks
  // for dine_in while the basket holds the trial meal, delivery is set last or on the next render,
  // and so wins.
  useEffect(() => {
    if (trial && dineMode !== 'delivery') cart.setDineMode('delivery')
  }, [trial, dineMode])

  const isMember = Boolean(user)
  const allFree = isAllFree(lines)
  // Without this, someone who signs out and in again would find points already switched on.
  useEffect(() => {
    if (!isMember) setUsePoints(false)
  }, [isMember])
  // Both the render and checkout go through here, so the bill on the screen and the order sent
  // follow the same rules. The offers are a parameter because the two may hold different ones.
  const billWith = (offers: Offers) => {
    const states = {
      alipay: onlineState('alipay', offers.availability, isMember, dineMode),
      wechat: onlineState('wechat', offers.availability, isMember, dineMode),
    }
    return {
      sums: sumsOf({ lines, mode: dineMode, isMember, offers, usePoints }),
      states,
      paymentMethod: chosenMethod(picked, allFree, states),
    }
  }
  const { sums, states, paymentMethod } = billWith(offers)
  /** While a dish has no price, the order goes by the last sum that was shown. */
  const lastSums = useRef(sums)
  // Has no dependency list on purpose: it runs after every render, and null sums leave the last
  // good ones in place.
  useEffect(() => {
    if (sums) lastSums.current = sums
  })

  /** The screen may have yet to draw the offers that a press has fetched, and the last word of the note. */
  const checkout = (): CheckoutSnapshot => {
    // Shadows the offers of the render: from here on, sums, states and method all come from the
    // store's present answers. The lines, the mode and the address are still those of the render
    // that made this function.
    const offers = presentOffers()
    const { sums, states, paymentMethod } = billWith(offers)
    // Stays null when no sum was ever complete; payable is then null, which tells an unknown
    // amount from a free order at 0.
    const countedSums = sums ?? lastSums.current
    return {
      lines,
      dineMode,
      partySize,
      reserveAt,
      noteText: cart.getSnapshot().note,
      deliveryInfo,
      paymentMethod,
      allFree,
      payable: countedSums?.payable ?? null,
      usingPoints: countedSums?.usingPoints ?? false,
      waysKnown: offers.availability !== null,
      onlineOk: paymentMethod !== 'pay_at_store' && states[paymentMethod].ok,
    }
  }

  const page = useRef<ScrollView>(null)
  const fieldInSight = useFieldInSight(page)
  /** Where the dishes end, and the choices about the meal begin. */
  const choicesTop = useRef(0)
  // Given to the order flow so that it can bring the choices about the meal into view.
  const showPartySize = () => page.current?.scrollTo({ y: choicesTop.current })
  const { submit, busy, ready, blockReason } = useOrderFlow(checkout, showPartySize)

  // This return has to come after every hook above, because React needs the same hooks in the same
  // order when the basket turns empty.
  if (!lines.length) {
    return (
      <View style={styles.empty}>
        <Text style={styles.emptyText}>{petText('豆卷的篮子还空着呢，主人想吃啥跟我说。')}</Text>
      </View>
    )
  }
  const openRegister = () => navigation.navigate('Register')
  return (
    <KeyboardSafeView style={styles.screen}>
      <ScrollView
        ref={page}
        {...fieldInSight}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.content}
      >
        <View
          onLayout={({ nativeEvent: { layout } }) => {
            // The position is relative to the scrolled content. With its padding of 16 and a list
            // 130 high, the page scrolls to 146. It is measured again whenever the list grows or
            // shrinks.
            choicesTop.current = layout.y + layout.height
          }}
        >
          <CartLines lines={lines} disabled={busy} />
        </View>
        <TextInput
          value={note}
          // Still editable: a phone would put the keyboard away, and the page would jump.
          onChangeText={busy ? undefined : cart.setNote}
          maxLength={LONGEST_NOTE}
          placeholder="备注(忌口、少辣…)"
          placeholderTextColor={colors.muted}
          accessibilityLabel="备注"
          style={[styles.note, busy && styles.locked]}
        />
        <Dining {...{ trial, reserveAt, partySize }} disabled={busy} onPartySize={setPartySize} />
        <Bill sums={sums} count={count} mode={dineMode} isMember={isMember} offers={offers} onJoin={openRegister} />
        <PayRows
          {...{ trial, allFree, isMember, states, paymentMethod, usePoints }}
          disabled={busy}
          mode={dineMode}
          offers={offers}
          pointsAvailable={sums?.pointsAvailable ?? 0}
          onJoin={openRegister}
          onPick={setPicked}
          onPoints={() => setUsePoints(!usePoints)}
        />
      </ScrollView>
      <View style={[styles.foot, { paddingBottom: insets.bottom + 12 }]}>
        <View aria-hidden={busy} style={[styles.mascot, busy && styles.away]}>
          <View style={styles.bubble}>
            <DoujuanBubble text={petText('主人，选好了吗？买单？')} />
          </View>
          <DoujuanLive size={84} shadow={false} />
        </View>
        <OrderButton
          onPress={submit}
          busy={busy}
          ready={ready}
          blocked={blockReason !== null}
          method={paymentMethod}
          mode={dineMode}
        />
      </View>
    </KeyboardSafeView>
  )
}

const styles = StyleSheet.create({
  screen: { backgroundColor: colors.darkBg },
  empty: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 16, backgroundColor: colors.darkBg },
  emptyText: { color: colors.muted, fontSize: 16, lineHeight: 26, textAlign: 'center' },
  content: { gap: 12, padding: 16 },
  note: {
    minHeight: 48,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderRadius: radii.lg,
    color: colors.white,
    backgroundColor: colors.panel,
    fontSize: 15,
  },
  locked: { opacity: 0.4 },
  // In a row of its own: floating over the page, it would hide the total and the steppers.
  mascot: { flexDirection: 'row', justifyContent: 'flex-end', paddingRight: 16 },
  bubble: { marginRight: -10 },
  // The mascot is hidden while the order is made; its place stays, so that nothing moves.
  away: { opacity: 0 },
  foot: {
    paddingTop: 6,
    paddingHorizontal: 16,
    backgroundColor: colors.panel,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.line,
  },
})
