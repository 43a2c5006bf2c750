/*
 * Draws the page on which a guest picks an order, reviews it and sees the result. The state lives
 * in a store looked up by the guest's identity; the components here read it through selectors and
 * call its methods, so data comes down from the store and taps go back to it. Opening the page
 * resets or resumes that store for the order in the route, and changes to the chosen order or the
 * result then move the scroll position. A result takes the place of the pitch, the order list and
 * the form, while the guest's earlier reviews stay below in both cases.
 */
import { useFocusEffect } from '@react-navigation/native'
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useCallback, useEffect, useLayoutEffect, useRef } from 'react'
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { WallReview } from '@/api/reviewWall'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { Pressable } from '@/components/basic/Pressable'
import { abs, ateLine, RV, starText } from '@/components/reviews/reviewStyles'
import { radii } from '@/constants/theme'
import { textOf } from '@/lib/shape'
import { useStore } from '@/lib/store'
import { useTimers } from '@/lib/useTimers'
import { useAuth } from '@/services/account/auth'
import { type Identity, identityOf } from '@/services/account/identity'
import type { RouteParams } from '@/services/navigation'
import { Box, PAGE_MARGIN, words } from './Box'
import { checkinOf } from './checkin'
import { statusText } from './checkinLines'
import { Form } from './Form'
import { Orders } from './Orders'
import { useOffer } from './offer'
import { Pitch } from './Pitch'
import { Result } from './Result'

type Props = NativeStackScreenProps<RouteParams, 'Checkin'>

/** Where the form begins, and the time that it and the result get to be drawn before the page moves. */
const FORM_TOP = 520
const FORM_DRAWN_MS = 120
const RESULT_DRAWN_MS = 50

/**
 * The key ties the inner component to one identity: when the guest signs in or out and the
 * identity changes, React unmounts it and mounts a new one, so no ref, timer or effect carries
 * over from one account to the next. The route props are spread last and would win over a field of
 * the same name from useOffer.
 */
export function CheckinScreen(props: Props) {
  const user = useAuth((state) => state.user)
  const identity = identityOf(user)
  return <OwnCheckin key={identity} identity={identity} {...useOffer()} {...props} />
}

function OwnCheckin({
  route,
  navigation,
  identity,
  offer,
  samples,
}: Props & ReturnType<typeof useOffer> & { identity: Identity }) {
  // The route may have been opened without params, hence the optional access. The same value feeds
  // open, goOn and the button for another review, so all three speak of the same order.
  const orderId = textOf(route.params?.orderId)
  const checkin = checkinOf(identity)
  const chosen = useStore(checkin, (state) => state.chosen)
  const result = useStore(checkin, (state) => state.result)
  const mine = useStore(checkin, (state) => state.mine)
  const page = useRef<ScrollView>(null)
  const { after } = useTimers()
  const { bottom } = useSafeAreaInsets()
  const toWall = () => navigation.navigate('ReviewWall')

  // Before anything is drawn: the last review's result may still be there.
  useLayoutEffect(() => void checkin.open(orderId), [checkin, orderId])
  // Runs on each focus, and again when the store or order changes while the page is in focus. On
  // mount it comes after open, since layout effects run first. What goOn returns is handed on as
  // the cleanup for losing focus. Without useCallback the effect would restart on every render.
  useFocusEffect(useCallback(() => checkin.goOn(orderId), [checkin, orderId]))
  // The result is tested first, because an order may still be chosen when it arrives; the page
  // then jumps to the top without animation. Otherwise a newly chosen order glides the page to the
  // form. Both wait, since the content must be laid out before there is anywhere to scroll to. If
  // the result goes away while an order is still chosen, the page moves to the form again. The
  // value of after goes back to React as the effect's cleanup.
  useEffect(() => {
    if (result) return after(RESULT_DRAWN_MS, () => page.current?.scrollTo({ y: 0, animated: false }))
    if (chosen) return after(FORM_DRAWN_MS, () => page.current?.scrollTo({ y: FORM_TOP, animated: true }))
  }, [chosen, result, after])

  // Taps on buttons work while the keyboard is up, instead of being spent on closing it. The
  // bottom padding overrides the page's own: with an inset of 34 it comes to 58.
  return (
    <KeyboardSafeView style={styles.screen}>
      <ScrollView
        ref={page}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}
      >
        <View style={styles.head}>
          <Text accessibilityRole="header" style={styles.title}>
            吃完晒一张
          </Text>
          <Text style={[words.small, words.centred]}>拍你自己吃的，写两句真话，好吃难吃都行</Text>
          <Pressable accessibilityRole="button" style={styles.target} onPress={toWall}>
            <Text style={styles.link}>看大家晒的 ›</Text>
          </Pressable>
        </View>
        {result ? (
          <Result result={result} onWall={toWall} onAgain={() => checkin.open(orderId)} />
        ) : (
          <>
            <Pitch offer={offer} samples={samples} />
            <Box title="晒哪一单？">
              <Orders checkin={checkin} />
            </Box>
            {chosen && <Form checkin={checkin} order={chosen} offer={offer} />}
          </>
        )}
        {mine.length > 0 && (
          <Box title="我晒过的">
            {mine.map((review) => (
              <OwnReview key={review.id} review={review} />
            ))}
          </Box>
        )}
      </ScrollView>
    </KeyboardSafeView>
  )
}

/**
 * Shows the first photo; with none, the text takes the full width of the row.
 */
function OwnReview({ review: { photos, stars, status, text, dishes } }: { review: WallReview }) {
  const [photo] = photos
  return (
    <View style={styles.review}>
      {photo && <Image source={{ uri: abs(photo.thumb) }} resizeMethod="resize" style={styles.thumb} />}
      <View style={styles.beside}>
        <Text style={words.small}>
          <Text style={styles.stars}>{starText(stars)}</Text>
          {`  ${statusText(status)}`}
        </Text>
        {text ? (
          <Text numberOfLines={3} style={words.plain}>
            {text}
          </Text>
        ) : null}
        <Text numberOfLines={1} style={words.small}>
          {ateLine(dishes)}
        </Text>
      </View>
    </View>
  )
}

/**
 * The link's padding of 10 enlarges the area to tap, and its margin of -10 takes that back from
 * the layout, so its neighbours do not move.
 */
const styles = StyleSheet.create({
  screen: { backgroundColor: RV.paper },
  page: { gap: 12, padding: PAGE_MARGIN },
  head: { alignItems: 'center', gap: 6, paddingVertical: 7 },
  title: { color: RV.pine, fontSize: 26, lineHeight: 34, fontWeight: '800', letterSpacing: 2 },
  target: { margin: -10, padding: 10 },
  link: { color: RV.pine, fontSize: 14, lineHeight: 22, fontWeight: '700' },
  review: { flexDirection: 'row', gap: 10, paddingTop: 10, borderTopWidth: 1, borderTopColor: RV.line },
  thumb: { width: 64, height: 64, borderRadius: radii.sm, backgroundColor: RV.line },
  beside: { flex: 1 },
  stars: { color: RV.gold },
})
