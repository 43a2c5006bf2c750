import { StyleSheet, Text, View } from 'react-native'
import { BasketCorner } from '@/components/food/BasketCorner'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useCart } from '@/services/ordering/cart'
import type { Home } from '../home'
import { THINKING } from '../homeRules'

/** The room that the messages leave for this row, even while it is empty: so they stay put when its words come. */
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
  // In a row, the basket's question stands beside it: above it, the question would cover the newest card's button.
  basket: { position: 'absolute', right: 12, bottom: 7, flexDirection: 'row' },
})
