/*
 * Lets the user give a name, phone and address by picking a saved card, typing or speaking, and
 * puts the confirmed result into the cart. Fields, book and status live in one form store made
 * with the screen; inputs, cards and speak bar call its methods, and the screen redraws from its
 * state. Effects feed that store with the user, the cart's delivery info and what the route or the
 * cart proposes. Confirming waits for the form's answer, writes the cart and only then navigates.
 */
import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, Text, TextInput, View } from 'react-native'
import { checkDeliveryRange, parseDeliveryRemote } from '@/api/orders'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { MainButton } from '@/components/basic/MainButton'
import { OutcomeText } from '@/components/basic/OutcomeText'
import { useKeyboardUp } from '@/components/basic/useKeyboardUp'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { isFields } from '@/lib/shape'
import { useStore } from '@/lib/store'
import { appStates } from '@/platform/appStates'
import { keyboards } from '@/platform/keyboards'
import { growingField } from '@/platform/views/growingField'
import { useAuth } from '@/services/account/auth'
import { createHoldToTalk } from '@/services/listening/holdToTalk'
import { goHome, type RouteParams } from '@/services/navigation'
import { type AddressBookEntry, changeBook, loadBook, samePlace } from '@/services/ordering/addressBook'
import { cart, useCart } from '@/services/ordering/cart'
import { deliveryInfoOf } from '@/services/ordering/cartItems'
import { hearDelivery } from '@/services/ordering/hearDelivery'
import { AddressCards } from './AddressCards'
import { createDeliveryForm, LONGEST } from './deliveryForm'
import { RecordingLayer } from './RecordingLayer'
import { SpeakBar } from './SpeakBar'

const MIC_REASON = '说一遍送餐地址，豆卷要用麦克风听你说。'
/** A pasted or suggested number may come with spaces and a country code; the form keeps its digits. */
const LONGEST_PASTED_PHONE = 24

export function DeliveryScreen() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const { returnTo, mode: wanted, prefill: given } = useRoute<RouteProp<RouteParams, 'Delivery'>>().params ?? {}
  // This goes before the route's prefill, which is proposed directly only when deliveryInfoOf
  // makes nothing of it.
  const saidDelivery = useCart((state) => state.saidDelivery)
  // The companion may have heard no address yet, but a name or a number.
  const prefill = saidDelivery ?? (deliveryInfoOf(given) ? null : given)
  // Counts only when the route names no mode and something was given or said: given fields and a
  // dineMode of shipping make shipping. With nothing given or said the mode is delivery, whatever
  // dineMode is.
  const dineMode = useCart((state) => state.dineMode)
  // The companion's card names no way: it is about the basket as it stands.
  const mode = (wanted ?? ((given ?? saidDelivery) && dineMode)) === 'shipping' ? 'shipping' : 'delivery'
  const forCart = returnTo === 'Cart'

  // The initializer keeps one form and one recorder over all redraws, so the effects that depend
  // on the form don't close it in between. The form drives the same hold whose state shows the
  // recording layer below.
  const [{ form, hold }] = useState(() => {
    const hold = createHoldToTalk(MIC_REASON)
    return { hold, form: createDeliveryForm({ hold, loadBook, changeBook, parseDeliveryRemote, checkDeliveryRange }) }
  })
  const { book, contact, phone, address, status, cancelling, confirming } = useStore(form)
  const recording = useStore(hold) === 'recording'
  /** The keyboard takes the room of the talk button, and the fields move up into what is left. */
  const typing = useKeyboardUp()
  const page = useRef<ScrollView>(null)
  const formTop = useRef(0)
  const phoneField = useRef<TextInput>(null)
  const addressField = useRef<TextInput>(null)

  const user = useAuth((state) => state.user)
  const deliveryInfo = useCart((state) => state.deliveryInfo)
  // Effects run in the order written, so on mount the form knows its user and the last delivery
  // info before anything is proposed to it.
  useEffect(() => form.follow(user, deliveryInfo), [form, user, deliveryInfo])
  useEffect(() => void hearDelivery(given), [given])
  useEffect(() => {
    if (isFields(prefill)) form.propose(prefill)
  }, [form, prefill])

  const shown = useScreenShown()
  // A screen covered by another in a stack stays mounted, so the cleanup below can't be relied on
  // to end a hold when the user moves on.
  useEffect(() => {
    if (!shown) form.cancel()
  }, [form, shown])
  useEffect(() => {
    // A phone call takes the app away from under the finger.
    const stop = appStates.onChange((state) => state === 'background' && form.cancel())
    // The listener goes first, so that no change of the app's state reaches a form already closed.
    return () => {
      stop()
      form.close()
    }
  }, [form])

  // Emptying the cart's info also makes the effect above call follow again, with null for the last
  // order.
  const remove = (entry: AddressBookEntry) => {
    form.removeAddr(entry)
    // Otherwise the next order would still begin with the removed address.
    if (deliveryInfo && samePlace(entry, deliveryInfo)) cart.setDeliveryInfo(null)
  }

  // The form answers null for incomplete fields, a refused address or a check gone stale. The cart
  // then stays as it was and the user stays on the screen.
  const confirm = async () => {
    const info = await form.confirm(mode)
    if (!info) return
    cart.setDeliveryInfo(info)
    cart.setDineMode(mode)
    // The check may take a while. The cart is written even if the user has moved to another screen
    // by now, but they aren't pulled away from it.
    if (!navigation.isFocused()) return
    if (!forCart) goHome(navigation, { deliverSay: `外卖到家，送到：${info.address}。今天外卖能点啥？` })
    else if (navigation.canGoBack()) navigation.goBack()
    else navigation.navigate('Cart')
  }

  // The speak bar stays mounted under the recording layer, because it holds the touch whose
  // release ends the recording. The layer comes last and outside the keyboard view, so it covers
  // the whole screen.
  return (
    <View style={styles.screen}>
      <KeyboardSafeView>
        <ScrollView
          ref={page}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={styles.content}
          onLayout={() => {
            // Scrolling to the title of the form moves the saved cards out of the way when the
            // keyboard leaves little room.
            if (typing) page.current?.scrollTo({ y: formTop.current })
          }}
        >
          {book.length > 0 && (
            <>
              <Text accessibilityRole="header" style={styles.title}>
                我的地址
              </Text>
              <AddressCards book={book} address={address} onPick={form.pick} onRemove={remove} />
            </>
          )}
          <Text
            accessibilityRole="header"
            onLayout={({ nativeEvent }) => {
              // Measured from the top of the scroll content, so it serves as a scroll offset as it
              // is. It moves when cards above come or go.
              formTop.current = nativeEvent.layout.y
            }}
            style={styles.title}
          >
            {book.length ? '本次收货信息 · 点框可改' : '收货信息 · 点框填写,或按住下面按钮说'}
          </Text>
          <View style={styles.row}>
            <TextInput
              accessibilityLabel="收货人"
              value={contact}
              // Cut when it is saved: for `maxLength` an iPhone counts the letters that are yet to become a word.
              onChangeText={(text) => form.type('contact', text)}
              placeholder="收货人"
              placeholderTextColor={colors.muted}
              maxFontSizeMultiplier={1.2}
              autoComplete="name"
              returnKeyType="next"
              submitBehavior="submit"
              onSubmitEditing={() => phoneField.current?.focus()}
              style={[styles.field, styles.contact]}
            />
            <TextInput
              ref={phoneField}
              accessibilityLabel="手机号"
              value={phone}
              onChangeText={(text) => form.type('phone', text)}
              placeholder="手机号"
              placeholderTextColor={colors.muted}
              maxFontSizeMultiplier={1.2}
              maxLength={LONGEST_PASTED_PHONE}
              keyboardType="phone-pad"
              autoComplete="tel"
              returnKeyType="next"
              submitBehavior="submit"
              onSubmitEditing={() => addressField.current?.focus()}
              style={[styles.field, styles.phone]}
            />
          </View>
          <TextInput
            ref={addressField}
            accessibilityLabel="详细地址"
            value={address}
            onChangeText={(text) => form.type('address', text)}
            placeholder="详细地址:小区、几号楼几单元、门牌号"
            placeholderTextColor={colors.muted}
            maxLength={LONGEST.address}
            autoComplete="street-address"
            multiline
            style={[styles.field, styles.address, growingField]}
          />
          {status !== '' && <OutcomeText style={styles.status}>{status}</OutcomeText>}
          <View style={styles.confirm}>
            <MainButton
              label={forCart ? '保存并返回结算' : '就送这儿 · 跟岚禾说想吃啥'}
              onPress={() => void confirm()}
            />
            {confirming && <ActivityIndicator size="small" color={food.onBasket} style={styles.spinner} />}
          </View>
          <Text style={styles.foot}>确认后地址自动保存,下次一键选;跑腿费下单时说清。</Text>
        </ScrollView>
        {!typing && <SpeakBar form={form} onKeyboard={() => keyboards.typeIn(addressField.current)} />}
      </KeyboardSafeView>
      {recording && <RecordingLayer cancelling={cancelling} />}
    </View>
  )
}

/**
 * Name and phone share their row 2 to 3: on a screen 390 wide, 32 of padding and a gap of 10 leave
 * 348, about 139 and 209. The spinner lies over the button, so the label doesn't shift when it
 * appears, and presses pass through it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.darkBg },
  content: { gap: 10, padding: 16 },
  title: { marginTop: 4, color: colors.muted, fontSize: 14, lineHeight: 20 },
  row: { flexDirection: 'row', gap: 10 },
  field: {
    minWidth: 0,
    minHeight: 50,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderRadius: radii.lg,
    color: colors.white,
    backgroundColor: colors.panel,
    fontSize: 16,
  },
  contact: { flex: 2 },
  phone: { flex: 3 },
  address: { minHeight: 74, lineHeight: 23, textAlignVertical: 'top' },
  status: { color: colors.danger, fontSize: 14, lineHeight: 21 },
  confirm: { justifyContent: 'center', marginTop: 4 },
  spinner: { position: 'absolute', right: 18, pointerEvents: 'none' },
  foot: { color: colors.muted, fontSize: 13, lineHeight: 19, textAlign: 'center' },
})
