/*
 * Lists the dishes of the basket, each with its saved options and a pair of buttons that change
 * its quantity. The lines come in as a prop, while a press writes straight to the shared cart
 * store; the new quantity shows once the parent passes the changed lines down again. Nothing is
 * kept here, so the list cannot drift away from the basket.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { cart } from '@/services/ordering/cart'
import type { CartLine } from '@/services/ordering/cartItems'
import { savedText } from '@/services/ordering/dishes'

/**
 * disabled locks the steppers of the whole list at once; the cart screen sets it while an order is
 * being made, so that the basket stays as it was sent. The line id is both the React key and the
 * handle for setQty, so it has to be unique within the basket.
 */
export function CartLines({ lines, disabled }: { lines: CartLine[]; disabled: boolean }) {
  return (
    <View style={styles.lines}>
      {lines.map(({ id, name, emoji, qty }, index) => {
        // The options are looked up by line id instead of being read from the line. An empty
        // string means there are none, and then no second row of text is drawn.
        const options = savedText(id)
        return (
          <View key={id} style={[styles.line, index > 0 && styles.next]}>
            <Text allowFontScaling={false} style={styles.emoji}>
              {emoji}
            </Text>
            <View style={styles.words}>
              <Text style={styles.name}>{name}</Text>
              {options !== '' && <Text style={styles.options}>{options}</Text>}
            </View>
            <Step sign="−" label={`${name}少一份`} disabled={disabled} onPress={() => cart.setQty(id, qty - 1)} />
            <Text accessibilityLabel={`${qty} 份`} style={styles.qty}>
              {qty}
            </Text>
            <Step sign="＋" label={`${name}多一份`} disabled={disabled} onPress={() => cart.setQty(id, qty + 1)} />
          </View>
        )
      })}
    </View>
  )
}

/**
 * The sign is only drawn; the label is what a screen reader says, and it names the dish because
 * the signs are the same on every line.
 */
interface StepProps {
  sign: string
  label: string
  disabled: boolean
  onPress: () => void
}

/**
 * Knows nothing of quantities: the caller works out the target from the quantity last drawn. At 2,
 * minus asks the cart for 1 and plus for 3; at 1, minus asks for 0, and what that means is left to
 * the cart. The circle is 32 wide, and hitSlop adds 8 on each side, so 48 points react to a
 * finger.
 */
function Step({ sign, label, disabled, onPress }: StepProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={disabled}
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [styles.step, pressed && styles.pressed, disabled && styles.disabled]}
    >
      <Text allowFontScaling={false} style={styles.sign}>
        {sign}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  lines: { paddingHorizontal: 16, borderRadius: radii.lg, backgroundColor: colors.panel },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 64, paddingVertical: 12 },
  next: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: colors.line },
  emoji: { fontSize: 26, width: 34, textAlign: 'center' },
  words: { flex: 1, gap: 2 },
  name: { color: colors.white, fontSize: 16, lineHeight: 21, fontWeight: '600' },
  options: { color: colors.muted, fontSize: 13, lineHeight: 18 },
  step: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 32,
    height: 32,
    borderRadius: 16,
    backgroundColor: colors.panelSoft,
  },
  pressed: { backgroundColor: food.plate },
  disabled: { opacity: 0.4 },
  sign: { color: food.basket, fontSize: 16, lineHeight: 20, fontWeight: '700' },
  qty: { minWidth: 22, color: colors.white, fontSize: 17, fontWeight: '700', textAlign: 'center' },
})
