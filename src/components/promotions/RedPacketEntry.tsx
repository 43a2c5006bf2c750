import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { Envelope } from './Envelope'
import { packet, packetStyles } from './packetStyles'

interface Props {
  onPress: () => void
  /** Packets that wait to be claimed. */
  count?: number
  loading?: boolean
}

/** A button that leads to the red packets. */
export function RedPacketEntry({ onPress, count = 0, loading = false }: Props) {
  const waiting = count > 0
  const note = waiting ? '点开领取' : '看看有啥'
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={waiting ? `红包，有${count}个可以查看` : '红包'}
      onPress={onPress}
      style={({ pressed }) => [styles.entry, packetStyles.paper, pressed && packetStyles.pressed]}
    >
      <View>
        <Envelope width={38} height={38} />
        {waiting && (
          <View style={styles.badge}>
            <Text allowFontScaling={false} style={styles.count}>
              {count > 9 ? '9+' : count}
            </Text>
          </View>
        )}
      </View>
      <View style={styles.words}>
        <Text style={styles.title}>红包</Text>
        <Text style={styles.note}>{loading ? '正在看看…' : note}</Text>
      </View>
      {loading ? <ActivityIndicator color={packet.red} /> : <Text style={styles.onward}>›</Text>}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  entry: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 12, borderRadius: radii.md, borderWidth: 1 },
  badge: {
    position: 'absolute',
    top: -8,
    right: -8,
    alignItems: 'center',
    justifyContent: 'center',
    width: 21,
    height: 21,
    borderRadius: 11,
    borderWidth: 1.5,
    borderColor: packet.paper,
    backgroundColor: food.basket,
  },
  count: { color: food.onBasket, fontSize: 10, fontWeight: '700' },
  words: { flexGrow: 1, flexShrink: 1 },
  title: { color: colors.white, fontSize: 16, lineHeight: 22, fontWeight: '700' },
  note: { color: food.softInk, fontSize: 12, lineHeight: 17 },
  onward: { width: 20, color: packet.ink, fontSize: 22, textAlign: 'center' },
})
