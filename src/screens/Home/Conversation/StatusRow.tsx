import { StyleSheet, Text, View } from 'react-native'
import { BasketCorner } from '@/components/food/BasketCorner'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useCart } from '@/services/ordering/cart'
import type { Home } from '../home'
import { THINKING } from '../homeRules'

/** What the messages leave free at their end. Also while the row is empty: they stay put when its words come and go. */
export const useStatusRoom = (): number => useCart(({ count }) => (count > 0 ? 66 : 28))

/** Lies over the lower edge of the conversation. */
export function StatusRow({ home }: { home: Home }) {
  const thinking = useStore(home.chat.state, ({ indicator }) => indicator === 'thinking')
  return (
    <>
      <View accessibilityLiveRegion="polite" style={styles.left}>
        {thinking && <Text style={styles.thinking}>{THINKING}</Text>}
      </View>
      <BasketCorner style={styles.basket} onOpen={() => home.go('Cart')} />
    </>
  )
}

const styles = StyleSheet.create({
  left: { position: 'absolute', left: 10, bottom: 5, pointerEvents: 'none' },
  thinking: {
    paddingHorizontal: 10,
    borderRadius: 12,
    backgroundColor: colors.darkBg,
    color: colors.muted,
    fontSize: 13,
    lineHeight: 24,
    overflow: 'hidden',
  },
  // Its question stands beside it: above it, it would cover the newest card's button.
  basket: { position: 'absolute', right: 12, bottom: 7, flexDirection: 'row' },
})
