import { ScrollView, StyleSheet, Text, View } from 'react-native'
import type { Chat } from '@/companion/turn/chat/chat'
import { Pressable } from '@/components/basic/Pressable'
import { dark, led, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useCart } from '@/services/ordering/cart'
import { chatStyles } from '../chatStyles'

/** What has come of the call: the basket, and then the pickup number. It keeps its room while it is empty. */
export function Ordered({ chat }: { chat: Chat }) {
  const showsBasket = useStore(chat.captions, (now) => now.showsBasket)
  const lines = useCart((basket) => basket.lines)
  const order = useStore(chat.captions, (now) => now.currentOrder)
  return (
    <View style={styles.room}>
      {order ? (
        <Pressable
          accessibilityRole="button"
          onPress={() => chat.go('Pickup', { order })}
          style={({ pressed }) => [styles.pickup, pressed && chatStyles.pressed]}
        >
          <Text style={styles.text}>取餐号</Text>
          <Text style={styles.number}>{order.pickup_no}</Text>
          <Text style={styles.text}>点我看进度 →</Text>
        </Pressable>
      ) : (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.chips}>
          {showsBasket &&
            lines.map(({ id, emoji, name, qty }) => (
              <View key={id} style={styles.chip}>
                <Text style={styles.text}>{`${emoji} ${name} ×${qty}`.trim()}</Text>
              </View>
            ))}
        </ScrollView>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  room: { height: 52 },
  chips: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 8 },
  chip: { paddingHorizontal: 12, paddingVertical: 8, borderRadius: 18, backgroundColor: dark.panel },
  text: { color: dark.white, fontSize: 14 },
  pickup: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderColor: led.amberDeep,
    borderRadius: radii.lg,
    backgroundColor: led.bg,
  },
  number: { flex: 1, color: led.amber, fontSize: 26, fontWeight: '800', fontVariant: ['tabular-nums'] },
})
