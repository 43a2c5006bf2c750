import { StyleSheet, Text, View } from 'react-native'
import { Envelope } from '@/components/promotions/Envelope'
import { packetStyles } from '@/components/promotions/packetStyles'
import { ActionButton } from '../common/ActionButton'
import { cardStyles } from '../common/cardStyles'
import type { CardProps } from '../common/cta'
import { redPacketOffer } from './redPacket'

/** A red packet that is offered, was claimed, or ends soon. */
export function PromoCard(props: CardProps) {
  const { promo, eyebrow, title, note, intent } = redPacketOffer(props.action)
  return (
    <View style={[cardStyles.frame, packetStyles.paper]}>
      <View style={styles.head}>
        <Envelope width={42} height={48} />
        <View style={styles.titles}>
          <Text style={packetStyles.eyebrow}>{eyebrow}</Text>
          <Text numberOfLines={2} style={cardStyles.title}>
            {title}
          </Text>
        </View>
      </View>
      <Text style={cardStyles.note}>{note}</Text>
      <ActionButton {...props} intent={intent} promo={promo} tone="red" />
    </View>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  titles: { flex: 1, gap: 1 },
})
