import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { getMenuRate } from '@/api/menu'
import { food } from '@/constants/foodLook'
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
}

export function PriceTag({ price, rate, size = 17, style, id }: Props) {
  const isMember = useAuth(({ user }) => Boolean(user))
  const { main, tag, sub, strike } = priceLines(price, rate ?? getMenuRate(), isMember, id)
  return (
    <View style={style}>
      <Text numberOfLines={1} style={[styles.main, { fontSize: strike ? size + 3 : size }]}>
        {main}
        {tag && <Text style={[styles.tag, { fontSize: Math.max(11, size - 6) }]}> {tag}</Text>}
      </Text>
      {sub !== '' && (
        <Text numberOfLines={1} style={[styles.sub, { fontSize: Math.max(11, size - 5) }]}>
          原价 <Text style={strike && styles.struck}>{sub}</Text>
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  main: { color: colors.white, fontWeight: '800' },
  tag: { color: food.goldInk, fontWeight: '600' },
  sub: { color: colors.muted },
  struck: { textDecorationLine: 'line-through' },
})
