import { StatusBar, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { Pressable } from '@/components/basic/Pressable'
import { colors, led, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useOrderWatch } from '@/services/ordering/orderWatch'
import { chatStyles } from './chatStyles'
import type { Home } from './home'
import { orderLine, shownOrder } from './homeRules'
import { RoundButton } from './RoundButton'

export const Header = ({ home }: { home: Home }) => (
  <View style={styles.header}>
    <TitleRow home={home} />
    <OrderBar home={home} />
  </View>
)

function TitleRow({ home }: { home: Home }) {
  const top = Math.max(useSafeAreaInsets().top, StatusBar.currentHeight || 24) + 4
  const silent = useStore(home.chat.state, (state) => state.silent)
  return (
    <View style={[styles.titleRow, { paddingTop: top }]}>
      <View style={styles.side}>
        <RoundButton icon="menu" label="菜单" onPress={home.openDrawer} />
        <RoundButton icon="fountain-pen-tip" label="大家在写" onPress={home.openSquare} />
      </View>
      <View style={styles.middle}>
        <Text accessibilityRole="header" style={styles.title}>
          豆卷
        </Text>
        <AiGenLabel style={styles.label} />
      </View>
      <View style={[styles.side, styles.right]}>
        <RoundButton
          icon={silent ? 'volume-off' : 'volume-high'}
          color={silent ? colors.fog : chatStyles.ink}
          label={silent ? '现在静音，点一下出声' : '现在出声，点一下静音'}
          onPress={home.chat.toggleSilent}
        />
      </View>
    </View>
  )
}

/** The order that is being made, always in sight. */
function OrderBar({ home }: { home: Home }) {
  const order = useOrderWatch(shownOrder)
  const line = useOrderWatch(orderLine)
  if (!order) return null
  const ready = order.status === 'ready'
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${order.pickup_no} ${line}`}
      onPress={() => home.go('Pickup', { order })}
      style={({ pressed }) => [styles.order, ready && styles.ready, pressed && chatStyles.pressed]}
    >
      <Text style={[styles.number, ready && styles.onReady]}>{order.pickup_no}</Text>
      <Text numberOfLines={1} style={[styles.status, ready && styles.onReady]}>
        {line}
      </Text>
      <Text style={[styles.arrow, ready && styles.onReady]}>›</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  header: { paddingBottom: 8, borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: colors.line },
  titleRow: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: 6 },
  side: { flexDirection: 'row', width: 88 },
  right: { justifyContent: 'flex-end' },
  middle: { flex: 1, alignItems: 'center' },
  title: { color: chatStyles.ink, fontSize: 18, lineHeight: 24, fontWeight: '700' },
  label: { alignSelf: 'center', marginTop: 2 },
  order: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 46,
    marginHorizontal: 12,
    marginTop: 8,
    paddingHorizontal: 14,
    borderRadius: radii.md,
    backgroundColor: chatStyles.green,
  },
  ready: { backgroundColor: led.amber },
  number: { color: led.amber, fontSize: 19, fontWeight: '800', fontVariant: ['tabular-nums'] },
  status: { flex: 1, color: chatStyles.onGreen, fontSize: 14 },
  arrow: { color: chatStyles.onGreen, fontSize: 20 },
  onReady: { color: chatStyles.ink },
})
