import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { getMenuRate } from '@/api/menu'
import { food } from '@/constants/foodStyles'
import { colors } from '@/constants/theme'
import { useAuth } from '@/services/account/auth'
import { priceLines } from '@/services/ordering/dishes'

interface Props {
  price: number | null | undefined
  /** The member rate; that of the last menu when absent. */
  rate?: number | null
  /** Font size of the price. */
  size?: number
  style?: StyleProp<ViewStyle>
  id?: string
  /** Its place may grow: a tag that finds no room beside the price goes under it. */
  wraps?: boolean
}

export function PriceTag({ price, rate, size = 17, style, id, wraps = false }: Props) {
  const isMember = useAuth(({ user }) => Boolean(user))
  const { main, tag, sub, strike } = priceLines(price, rate ?? getMenuRate(), isMember, id)
  return (
    <View style={style}>
      <View style={[styles.line, wraps && styles.wraps]}>
        <Text style={[styles.main, { fontSize: strike ? size + 3 : size }]}>{main}</Text>
        {tag && (
          <Text numberOfLines={1} style={[styles.tag, { fontSize: Math.max(11, size - 6) }]}>
            {tag}
          </Text>
        )}
      </View>
      {sub !== '' && (
        <Text numberOfLines={1} style={[styles.sub, { fontSize: Math.max(11, size - 5) }]}>
          原价 <Text style={strike && styles.struck}>{sub}</Text>
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'baseline', columnGap: 3 },
  wraps: { flexWrap: 'wrap' },
  main: { flexShrink: 0, color: colors.white, fontWeight: '800' },
  tag: { flexShrink: 1, color: food.goldInk, fontWeight: '600' },
  sub: { color: colors.muted },
  struck: { textDecorationLine: 'line-through' },
})
