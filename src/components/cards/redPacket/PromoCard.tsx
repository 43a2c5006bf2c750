import { StyleSheet, Text, View } from 'react-native'
import { Envelope } from '@/components/promotions/Envelope'
import { packetLook } from '@/components/promotions/packetLook'
import { ActionButton } from '../common/ActionButton'
import { cardLook } from '../common/cardLook'
import type { CardProps } from '../common/cta'
import { redPacketOffer } from './redPacket'

/** A red packet that is offered, was claimed, or ends soon. */
export function PromoCard(props: CardProps) {
  const { promo, eyebrow, title, note, intent } = redPacketOffer(props.action)
  return (
    <View style={[cardLook.frame, packetLook.paper]}>
      <View style={styles.head}>
        <Envelope width={42} height={48} />
        <View style={styles.titles}>
          <Text style={packetLook.eyebrow}>{eyebrow}</Text>
          <Text numberOfLines={2} style={cardLook.title}>
            {title}
          </Text>
        </View>
      </View>
      <Text style={cardLook.note}>{note}</Text>
      <ActionButton {...props} intent={intent} promo={promo} tone="red" />
    </View>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  titles: { flex: 1, gap: 1 },
})
