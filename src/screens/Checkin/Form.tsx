/*
 * Collects a review of the chosen order: stars, photos, words and the button that sends them.
 * Nothing is held in component state; each control reads the check-in store, or the photo store
 * inside it, and writes through that store's methods. Photos upload on their own before sending,
 * and the number already uploaded decides the points promised above and on the button. While a
 * review is being sent, the controls are dimmed and stop taking changes, so what is on screen
 * stays as it was when the guest pressed send.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { Image, StyleSheet, Text, TextInput, useWindowDimensions, View } from 'react-native'
import { OutcomeText } from '@/components/basic/OutcomeText'
import { Pressable } from '@/components/basic/Pressable'
import { ReviewButton } from '@/components/reviews/ReviewButton'
import { abs, RV } from '@/components/reviews/reviewStyles'
import { radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { growingField } from '@/platform/views/growingField'
import type { RouteParams } from '@/services/navigation'
import { BOX_INSET, Box, PAGE_MARGIN, TILE_GAP, thirdOf, words } from './Box'
import type { Checkin, Order } from './checkin'
import { awardLine, LONGEST_TEXT, phrasesFor, pointsFor, starHint, withPhrase } from './checkinLines'
import type { Offer } from './offer'
import { isUploading, MOST_PHOTOS, type PhotoTiles, uploadedOf } from './photoTiles'

/**
 * Each number is a button's key, the rating it sets and the threshold at which it turns gold.
 */
const STARS = [1, 2, 3, 4, 5]

/**
 * With 4 stars given, the first four are gold, but only the fourth is marked as selected for a
 * screen reader, because the rating is one choice out of five.
 */
export function Form({ checkin, order, offer }: { checkin: Checkin; order: Order; offer: Offer }) {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  const stars = useStore(checkin, (state) => state.stars)
  const message = useStore(checkin, (state) => state.message)
  const lapsed = useStore(checkin, (state) => state.lapsed)
  const sending = useStore(checkin, (state) => state.sending)
  // The photos are a store of their own, held as a value in the check-in store. Selecting it here
  // does not follow its tiles; that takes the separate subscriptions below and in Tiles.
  const photos = useStore(checkin, (state) => state.photos)
  // Counts uploaded photos, not picked ones. With three tiles of which two are uploaded, the award
  // line and the button both reckon with 2, and change when the third arrives.
  const uploaded = useStore(photos, (state) => uploadedOf(state).length)
  // The send method is handed over as a bare function, so it has to work without `this`; the same
  // goes for addPhoto and setText further down. The sign-in button joins the send button when the
  // session has lapsed and does not replace it, so the form and its contents stay in place.
  return (
    <>
      <Box title="好不好吃？">
        <View style={[styles.stars, sending && styles.dimmed]}>
          {STARS.map((star) => (
            <Pressable
              key={star}
              accessibilityRole="button"
              accessibilityLabel={`${star} 星`}
              aria-selected={star === stars}
              disabled={sending}
              onPress={() => checkin.setStars(star)}
            >
              <Text allowFontScaling={false} style={[styles.star, star <= stars && styles.given]}>
                ★
              </Text>
            </Pressable>
          ))}
        </View>
        <Text style={[words.small, words.centred]}>{starHint(stars)}</Text>
      </Box>
      <Box title="拍的照片" aside={`最多 ${MOST_PHOTOS} 张`}>
        <Tiles photos={photos} sending={sending} />
        <Text style={styles.award}>{awardLine(offer, uploaded)}</Text>
      </Box>
      <Words checkin={checkin} order={order} sending={sending} />
      {message ? (
        <OutcomeText accessibilityRole="alert" aria-live="assertive" style={styles.message}>
          {message}
        </OutcomeText>
      ) : null}
      {lapsed && <ReviewButton quiet label="去登录" onPress={() => navigate('Register')} />}
      <ReviewButton
        label={sending ? '正在发…' : `发出去 · 领 ${pointsFor(offer, uploaded)} 积分`}
        busy={sending}
        onPress={checkin.send}
      />
    </>
  )
}

/**
 * Stacks each tile from back to front: the local file, the server's thumbnail, a veil with the
 * state, and the remove button. That button comes last so that it can still be pressed while the
 * veil covers the tile.
 */
function Tiles({ photos, sending }: { photos: PhotoTiles; sending: boolean }) {
  const now = useStore(photos)
  // Adding waits for a running upload as well as for sending. Removing is blocked by sending
  // alone, so a photo can be taken out while it is still uploading.
  const waits = sending || isUploading(now)
  // Takes the page margin and box inset off both sides. On a window 390 wide, 326 remain; less two
  // gaps of 8 that is 310, and a third rounds down to 103. Three tiles and their gaps then need
  // 325 and fit.
  const side = thirdOf(useWindowDimensions().width - 2 * (PAGE_MARGIN + BOX_INSET))
  // Shared by the photos and the add button, so the button fills the next free place in the grid.
  // It disappears once MOST_PHOTOS is reached.
  const square = { width: side, height: side }
  return (
    <View style={styles.wrapping}>
      {now.tiles.map(({ key, local, thumb, state }) => (
        <View key={key} style={[styles.tile, square]}>
          {/* The file stays underneath, so the tile is not bare while the server's picture is on its way. */}
          <Image source={{ uri: local }} resizeMethod="resize" style={square} />
          {thumb ? <Image source={{ uri: abs(thumb) }} resizeMethod="resize" style={StyleSheet.absoluteFill} /> : null}
          {state ? (
            <View style={[StyleSheet.absoluteFill, styles.veil]}>
              <Text style={styles.state}>{state}</Text>
            </View>
          ) : null}
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="删掉这张"
            disabled={sending}
            onPress={() => photos.remove(key)}
            style={[styles.remove, sending && styles.dimmed]}
          >
            <Text allowFontScaling={false} style={styles.cross}>
              ×
            </Text>
          </Pressable>
        </View>
      ))}
      {now.tiles.length < MOST_PHOTOS && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="拍照或从相册选"
          disabled={waits}
          onPress={photos.addPhoto}
          style={({ pressed }) => [styles.add, square, (pressed || waits) && styles.dimmed]}
        >
          <Text style={styles.plus}>+</Text>
          <Text style={styles.addText}>拍照 / 相册</Text>
        </Pressable>
      )}
    </View>
  )
}

/**
 * Selects the text here because Form has no use for it: none of Form's own selectors depend on
 * what is typed.
 */
function Words({ checkin, order, sending }: { checkin: Checkin; order: Order; sending: boolean }) {
  const text = useStore(checkin, (state) => state.text)
  // The field shows the store's text, so while sending, when no change handler is set, typed
  // characters are not kept. A tapped phrase goes through setText like typing, but is built by
  // withPhrase from the current text and does not pass the field's maxLength. Phrases serve as
  // keys and must differ from one another. Their hitSlop of 4 on each side just fills the gap of 8
  // between neighbours without overlapping.
  return (
    <Box title="说两句">
      <TextInput
        multiline
        // Or an iPhone scrolls inside the field, and leaves it under the keyboard.
        scrollEnabled={false}
        accessibilityLabel="说两句"
        maxLength={LONGEST_TEXT}
        placeholder="哪个最好吃？分量怎么样？会推荐给谁？"
        placeholderTextColor={RV.mute}
        value={text}
        // Still editable: a phone would put the keyboard away, and the page would jump.
        onChangeText={sending ? undefined : checkin.setText}
        style={[styles.field, sending && styles.dimmed]}
      />
      <View style={styles.wrapping}>
        {phrasesFor(order).map((phrase) => (
          <Pressable
            key={phrase}
            accessibilityRole="button"
            disabled={sending}
            hitSlop={4}
            onPress={() => checkin.setText(withPhrase(text, phrase))}
            style={({ pressed }) => [styles.phrase, (pressed || sending) && styles.dimmed]}
          >
            <Text style={styles.phraseText}>{phrase}</Text>
          </Pressable>
        ))}
      </View>
    </Box>
  )
}

/**
 * Five stars of 48 take 240, which fits the 256 left inside a box on a window 320 wide. The cross
 * is a circle of 22; padding of 14 towards the middle of the tile and 4 towards its corner makes
 * the area to tap 40 by 40. In the field, growingField is spread first, so the values after it
 * win.
 */
const styles = StyleSheet.create({
  stars: { flexDirection: 'row', justifyContent: 'center' },
  star: { width: 48, color: '#D8D3C8', fontSize: 34, lineHeight: 44, textAlign: 'center' },
  given: { color: RV.gold },
  wrapping: { flexDirection: 'row', flexWrap: 'wrap', gap: TILE_GAP },
  tile: { borderRadius: radii.md, backgroundColor: RV.line, overflow: 'hidden' },
  veil: { justifyContent: 'center', padding: 4, paddingTop: 20, backgroundColor: 'rgba(0,0,0,0.55)' },
  state: { color: '#fff', fontSize: 11, lineHeight: 15, textAlign: 'center' },
  remove: { position: 'absolute', top: 0, right: 0, padding: 4, paddingLeft: 14, paddingBottom: 14 },
  cross: {
    width: 22,
    borderRadius: 11,
    color: '#fff',
    backgroundColor: 'rgba(0,0,0,0.6)',
    fontSize: 16,
    lineHeight: 22,
    textAlign: 'center',
    overflow: 'hidden',
  },
  add: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: RV.gold,
  },
  plus: { color: RV.gold, fontSize: 28, lineHeight: 32 },
  addText: { color: RV.mute, fontSize: 12 },
  award: { color: RV.mute, fontSize: 12, lineHeight: 18 },
  dimmed: { opacity: 0.4 },
  field: {
    ...growingField,
    minHeight: 96,
    padding: 10,
    borderRadius: radii.md,
    color: RV.ink,
    backgroundColor: RV.paper,
    fontSize: 15,
    lineHeight: 22,
    textAlignVertical: 'top',
  },
  phrase: { paddingHorizontal: 12, paddingVertical: 7, borderRadius: 17, borderWidth: 1, borderColor: RV.line },
  phraseText: { color: RV.pine, fontSize: 13, lineHeight: 18 },
  message: { color: '#B4532A', fontSize: 14, lineHeight: 20, textAlign: 'center' },
})
