import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { BottomSheet } from '@/components/basic/BottomSheet'
import { Countdown, leftOf } from '@/components/basic/Countdown'
import { Pressable } from '@/components/basic/Pressable'
import { SheetClose } from '@/components/basic/SheetClose'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { footerOf, type OfferLine, type Offers } from '@/services/promotions/homePromo'
import { packet, packetStyles } from './packetStyles'

interface Props {
  visible: boolean
  offers: Offers
  signedIn: boolean
  onClose: () => void
  onCountdownDone: () => void
  /** The button under the list. */
  onInvite: () => void
  onOpenDelivery?: () => void
  onOpenReviews?: () => void
}

export function OffersSheet({ visible, offers, signedIn, onClose, onOpenDelivery, onOpenReviews, ...on }: Props) {
  const footer = footerOf(offers, signedIn)
  return (
    <BottomSheet label={offers.title} visible={visible} onClose={onClose}>
      <Text accessibilityRole="header" style={styles.heading}>
        {`🎁 ${offers.title}`}
      </Text>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.list}>
        {offers.lines.map((line) =>
          line.isDelivery && onOpenDelivery ? (
            <DeliveryLine key={line.key} line={line} onPress={onOpenDelivery} />
          ) : (
            <PlainLine key={line.key} line={line} onCountdownDone={on.onCountdownDone} />
          ),
        )}
        {onOpenReviews && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="看吃过的人怎么说"
            onPress={onOpenReviews}
            style={({ pressed }) => [styles.box, styles.row, pressed && packetStyles.pressed]}
          >
            <Text style={[styles.title, styles.words]}>⭐ 看看吃过的人怎么说</Text>
            <Text style={styles.onward}>›</Text>
          </Pressable>
        )}
      </ScrollView>
      {footer && (
        <View style={[styles.box, styles.row, packetStyles.paper, styles.footer]}>
          <Text numberOfLines={2} style={[styles.footerText, styles.words]}>
            {footer.text}
          </Text>
          <Pressable
            accessibilityRole="button"
            onPress={on.onInvite}
            style={({ pressed }) => [styles.invite, pressed && packetStyles.pressed]}
          >
            <Text style={styles.inviteText}>{footer.button}</Text>
          </Pressable>
        </View>
      )}
      <SheetClose label="关上" onPress={onClose} />
    </BottomSheet>
  )
}

const DeliveryLine = ({ line, onPress }: { line: OfferLine; onPress: () => void }) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel="点外卖"
    onPress={onPress}
    style={({ pressed }) => [styles.box, styles.row, styles.delivery, pressed && packetStyles.pressed]}
  >
    <View style={styles.words}>
      <Text numberOfLines={1} style={[styles.title, styles.deliveryTitle]}>
        {line.title}
      </Text>
      {line.sub !== '' && <Text style={[styles.sub, styles.deliverySub]}>{line.sub}</Text>}
    </View>
    <Text style={styles.go}>去点 ›</Text>
  </Pressable>
)

const PlainLine = ({ line, onCountdownDone }: { line: OfferLine; onCountdownDone: () => void }) => (
  <View style={[styles.box, styles.plain]}>
    <Text style={styles.title}>{line.title}</Text>
    {/* A countdown that has run out would ask for a new list every second. */}
    {leftOf(line.countdownTo) > 0 && (
      <Countdown to={line.countdownTo} label={line.countdownLabel} onDone={onCountdownDone} />
    )}
    {line.sub !== '' && <Text style={styles.sub}>{line.sub}</Text>}
  </View>
)

const styles = StyleSheet.create({
  heading: { marginBottom: 14, color: colors.white, fontSize: 21, lineHeight: 28, fontWeight: '800' },
  scroll: { flexGrow: 0, maxHeight: 420 },
  list: { gap: 8 },
  box: { paddingHorizontal: 14, paddingVertical: 12, borderRadius: radii.lg, backgroundColor: colors.darkBg },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  plain: { gap: 6 },
  words: { flex: 1, gap: 4 },
  title: { color: colors.white, fontSize: 16, lineHeight: 23, fontWeight: '700' },
  sub: { color: food.softInk, fontSize: 13, lineHeight: 19 },
  onward: { color: food.softInk, fontSize: 22, lineHeight: 23 },
  delivery: { backgroundColor: food.basket },
  deliveryTitle: { color: food.onBasket },
  deliverySub: { color: '#BFD0C4' },
  go: { color: colors.gold, fontSize: 15, fontWeight: '700' },
  footer: { marginTop: 14, paddingRight: 10, borderWidth: 1 },
  footerText: { color: food.goldInk, fontSize: 14, lineHeight: 20, fontWeight: '600' },
  invite: {
    justifyContent: 'center',
    minHeight: 42,
    paddingHorizontal: 14,
    borderRadius: 21,
    backgroundColor: packet.red,
  },
  inviteText: { color: '#FFFFFF', fontSize: 15, fontWeight: '700' },
})
