/*
 * Lets the guest choose how the meal reaches them, and shows the details that belong to that mode:
 * a pickup time, an address or the number of guests. The mode and the address are read from the
 * cart store, and a new mode is written back there; the party size belongs to the parent and goes
 * back through onPartySize. A mode that needs an address leads to the Delivery screen first when
 * there is no usable one. Choice draws both groups of radio buttons.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { type DineMode, isSentOut } from '@/constants/dineMode'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import type { RouteParams } from '@/services/navigation'
import { cart, useCart } from '@/services/ordering/cart'
import { isDeliverable, type PartySize } from '@/services/ordering/checkout/payload'

interface Props {
  /** The basket holds the free trial meal, which can only be delivered. */
  trial: boolean
  /**
   * Empty when no time was asked for; shown only for takeout, so switching to another mode hides
   * it without losing it.
   */
  reserveAt: string
  partySize: PartySize | null
  disabled: boolean
  onPartySize: (size: PartySize) => void
}

/**
 * The order here is the order of the buttons. The first part of a pair goes to the cart, the
 * second is only shown.
 */
const MODES: [DineMode, string][] = [
  ['dine_in', '🏪 店里吃'],
  ['takeout', '🥡 打包带走'],
  ['delivery', '🛵 外卖'],
  ['shipping', '📦 次日达'],
]
/**
 * Matches what partySizeOf lets through: a link that asks for 12 arrives as '7+' and lights the
 * last button.
 */
const SIZES: PartySize[] = [1, 2, 3, 4, 5, 6, '7+']

/** Where the meal is eaten, by how many, or where it is brought. */
export function Dining({ trial, reserveAt, partySize, disabled, onPartySize }: Props) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const { dineMode, shipOk, deliveryInfo } = useCart()
  // Guards two things: whether a mode can be set at once, and whether the card may read contact,
  // phone and address.
  const deliverable = isDeliverable(deliveryInfo)

  // The cart's mode is left alone when the address is missing. Someone eating in who taps shipping
  // without one goes to Delivery with mode 'shipping', and dine_in stays chosen here in the
  // meantime. The mode travels along because the cart does not hold it yet.
  const choose = (mode: DineMode) => {
    if (!isSentOut(mode) || deliverable) cart.setDineMode(mode)
    else navigation.navigate('Delivery', { returnTo: 'Cart', mode })
  }
  // The trial meal leaves delivery as the sole button, whatever shipOk says. Otherwise the list
  // has three modes, and shipping joins as the fourth only when shipOk holds.
  const offered = MODES.filter(([mode]) => (trial ? mode === 'delivery' : mode !== 'shipping' || shipOk))

  return (
    <>
      {trial && (
        <Text style={styles.trial}>🛵 霸王餐只限在家点外卖，店里吃、打包带走不能用；免配送费，选好地址就能下单</Text>
      )}
      <View accessibilityRole="radiogroup" style={styles.modes}>
        {offered.map(([mode, label]) => (
          <Choice
            key={mode}
            label={label}
            chosen={mode === dineMode}
            disabled={disabled}
            onPress={() => choose(mode)}
            style={styles.mode}
          />
        ))}
      </View>
      {dineMode === 'takeout' && reserveAt !== '' && (
        <Text style={styles.reserved}>{`预约取餐：${reserveAt}（提交前请再核对）`}</Text>
      )}
      {isSentOut(dineMode) && deliverable && (
        <Pressable
          accessibilityRole="button"
          disabled={disabled}
          onPress={() => navigation.navigate('Delivery', { returnTo: 'Cart', mode: dineMode })}
          style={({ pressed }) => [styles.card, styles.address, pressed && styles.pressed, disabled && styles.disabled]}
        >
          <View style={styles.to}>
            <Text style={styles.contact}>{`${deliveryInfo.contact} · ${deliveryInfo.phone}`}</Text>
            <Text numberOfLines={2} style={styles.place}>
              {`${dineMode === 'shipping' ? '寄至' : '送至'}：${deliveryInfo.address}`}
            </Text>
            <Text style={styles.fee}>配送费：待门店和骑手确认</Text>
          </View>
          <Text style={styles.edit}>改</Text>
        </Pressable>
      )}
      {dineMode === 'dine_in' && (
        <View style={styles.card}>
          <Text style={styles.ask}>👥 几位用餐（店里好给您留座）</Text>
          <View accessibilityRole="radiogroup" style={styles.sizes}>
            {SIZES.map((size) => (
              <Choice
                key={size}
                label={String(size)}
                chosen={size === partySize}
                disabled={disabled}
                onPress={() => onPartySize(size)}
                style={styles.size}
              />
            ))}
          </View>
        </View>
      )}
    </>
  )
}

/**
 * chosen comes from outside, so a press lights nothing by itself: the button changes once the cart
 * or the parent holds the new value.
 */
interface ChoiceProps {
  label: string
  chosen: boolean
  disabled: boolean
  onPress: () => void
  /**
   * Size, corners and resting colour of the button, which differ between the two groups.
   */
  style: object
}

/**
 * The order of the styles matters, as later ones win. The tint of the chosen state has to follow
 * the caller's style, whose background would otherwise cover it, and the opacity of disabled
 * replaces that of pressed.
 */
function Choice({ label, chosen, disabled, onPress, style }: ChoiceProps) {
  return (
    <Pressable
      accessibilityRole="radio"
      aria-checked={chosen}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.choice,
        style,
        chosen && styles.chosen,
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      <Text numberOfLines={1} style={[styles.choiceText, chosen && styles.chosenText]}>
        {label}
      </Text>
    </Pressable>
  )
}

/**
 * An unchosen button already has a border of 1.5, only transparent. Choosing one colours it, so
 * the label and the neighbours do not shift.
 */
const styles = StyleSheet.create({
  trial: {
    padding: 14,
    borderRadius: radii.lg,
    color: food.goldInk,
    backgroundColor: food.goldTint,
    fontSize: 14,
    lineHeight: 21,
  },
  modes: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  mode: { flexGrow: 1, minHeight: 46, paddingHorizontal: 4, borderRadius: radii.md, backgroundColor: colors.panel },
  reserved: { paddingHorizontal: 4, color: food.goldInk, fontSize: 14, lineHeight: 20 },
  card: { gap: 10, padding: 14, borderRadius: radii.lg, backgroundColor: colors.panel },
  address: { flexDirection: 'row', alignItems: 'center' },
  to: { flex: 1, gap: 3 },
  contact: { color: colors.white, fontSize: 16, fontWeight: '600' },
  place: { color: colors.white, fontSize: 14, lineHeight: 20 },
  fee: { color: colors.muted, fontSize: 13 },
  edit: { paddingHorizontal: 6, color: food.goldInk, fontSize: 15, fontWeight: '700' },
  ask: { color: colors.white, fontSize: 15 },
  sizes: { flexDirection: 'row', gap: 6 },
  size: { flex: 1, minHeight: 42, borderRadius: radii.md, backgroundColor: colors.panelSoft },
  choice: { alignItems: 'center', justifyContent: 'center', borderWidth: 1.5, borderColor: 'transparent' },
  chosen: { borderColor: colors.goldDeep, backgroundColor: food.goldTint },
  pressed: { opacity: 0.6 },
  disabled: { opacity: 0.4 },
  choiceText: { color: colors.white, fontSize: 14 },
  chosenText: { color: food.goldInk, fontWeight: '700' },
})
