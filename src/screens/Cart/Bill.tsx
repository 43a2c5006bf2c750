/*
 * Draws the price rows of the cart and, under them, what membership brings: a guest gets a button
 * that calls onJoin, a member gets the lines that perkLines makes of the opening offers. It keeps
 * no state and works out no price: sumRows turns the given sums into rows, and the offers settle
 * what stands below. The parent therefore has to pass sums and offers of the same moment, or the
 * rows and the pitch would disagree.
 */
import { StyleSheet, Text, View } from 'react-native'
import { petText } from '@/companion/mascot/activity'
import { Pressable } from '@/components/basic/Pressable'
import type { DineMode } from '@/constants/dineMode'
import { food } from '@/constants/foodStyles'
import { colors, led, radii } from '@/constants/theme'
import { zheOf } from '@/lib/money'
import { joinPitch, perkLines } from '@/services/ordering/pricing'
import type { Offers } from './offers'
import { type Sums, sumRows } from './sums'

/**
 * sums is null while nothing can be summed up, as when a dish has no price. It is still handed to
 * sumRows, which then gives rows with placeholders, so the card never has to be left out.
 */
interface Props {
  sums: Sums | null
  count: number
  mode: DineMode
  isMember: boolean
  offers: Offers
  onJoin: () => void
}

/**
 * The pitch needs both a guest and a discount: with a null rate there is no member price to name,
 * so the button is left out. joinPitch has the first say on the words, and the plain discount on
 * this order steps in when it returns nothing.
 */
export function Bill({ sums, count, mode, isMember, offers: { rate, opening }, onJoin }: Props) {
  // The order of the rows carries meaning: the last one is drawn as the lit total, whatever its
  // label. A guest's delivery gives subtotal, fee and total, so rows 0 and 1 are plain and row 2
  // gets the chip. The labels of the others serve as keys and must differ from one another.
  const rows = sumRows(sums, count, mode, rate)
  return (
    <>
      <View style={styles.card}>
        {rows.map(({ label, amount, gift }, index) =>
          index < rows.length - 1 ? (
            <View key={label} style={styles.row}>
              <Text style={styles.label}>{label}</Text>
              <Text style={[styles.amount, gift && styles.gift]}>{amount}</Text>
            </View>
          ) : (
            <View key="total" style={styles.row}>
              <Text style={styles.total}>{label}</Text>
              <View style={styles.chip}>
                <Text style={styles.lit}>{amount}</Text>
              </View>
            </View>
          ),
        )}
      </View>
      {!isMember && rate !== null && (
        <Pressable
          accessibilityRole="button"
          onPress={onJoin}
          style={({ pressed }) => [styles.join, pressed && styles.pressed]}
        >
          <Text style={styles.pitch}>
            {petText(`验个手机号就是会员：${joinPitch(opening) ?? `这单 ${zheOf(rate)} 折`}`)}
          </Text>
          <Text style={styles.quick}>一分钟 ›</Text>
        </Pressable>
      )}
      {isMember &&
        perkLines(opening).map((line) => (
          <Text key={line} style={styles.perk}>
            {line}
          </Text>
        ))}
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10, padding: 16, borderRadius: radii.lg, backgroundColor: colors.panel },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  label: { flexShrink: 1, color: colors.muted, fontSize: 14, lineHeight: 20 },
  amount: { color: colors.white, fontSize: 15, fontVariant: ['tabular-nums'] },
  gift: { color: food.goldInk },
  total: { color: colors.white, fontSize: 16, fontWeight: '700' },
  chip: { paddingHorizontal: 14, paddingVertical: 6, borderRadius: radii.sm, backgroundColor: led.bg },
  lit: { color: led.amber, fontSize: 20, fontWeight: '800', fontVariant: ['tabular-nums'], ...led.glow },
  join: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 14,
    borderRadius: radii.lg,
    backgroundColor: food.goldTint,
  },
  pressed: { opacity: 0.6 },
  pitch: { flex: 1, color: food.goldInk, fontSize: 14, lineHeight: 20 },
  quick: { color: food.goldInk, fontSize: 14, fontWeight: '700' },
  perk: { paddingHorizontal: 4, color: food.goldInk, fontSize: 13, lineHeight: 19 },
})
