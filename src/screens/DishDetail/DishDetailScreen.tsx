import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { getMenuRate, type MenuItem, menuItemOf } from '@/api/menu'
import { track } from '@/api/track'
import { MainButton } from '@/components/basic/MainButton'
import { Pressable } from '@/components/basic/Pressable'
import { PriceTag } from '@/components/food/PriceTag'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { cart } from '@/services/ordering/cart'
import { type DishOptions, optionGroups, optsFor, priceLines, setOpts } from '@/services/ordering/dishes'
import { Gallery } from './Gallery'
import { Reviews } from './Reviews'

/** A navigation to the shown screen may bring another dish, which starts afresh. */
export function DishDetailScreen() {
  // The companion may send someone here with a dish of its own making.
  const item = menuItemOf(useRoute<RouteProp<Partial<RouteParams>, 'DishDetail'>>().params?.item)
  return item ? <Dish key={item.id} item={item} /> : null
}

function Dish({ item }: { item: MenuItem }) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const insets = useSafeAreaInsets()
  const isMember = useAuth(({ user }) => Boolean(user))
  const [opts, setChosen] = useState(() => optsFor(item))
  const added = useRef(false)
  const onSale = item.available !== false
  const groups = optionGroups(item)

  // biome-ignore lint/correctness/useExhaustiveDependencies: one view of a dish, however its record changes meanwhile
  useEffect(() => {
    const since = Date.now()
    track('dish_view', { item: item.id, ok: onSale ? 1 : 0 })
    return () => track('dish_leave', { item: item.id, ms: Date.now() - since, ok: added.current ? 1 : 0 })
  }, [item.id])

  const add = () => {
    // The page is still there while it closes: a second tap must not add, nor leave the page below.
    if (added.current || !navigation.isFocused()) return
    added.current = true
    if (groups.length) setOpts(item.id, opts)
    cart.add(item, 1, 'dish')
    navigation.goBack()
  }

  return (
    <View style={styles.screen}>
      <ScrollView contentContainerStyle={{ paddingBottom: 110 + insets.bottom }}>
        <Gallery item={item} />
        <View style={styles.content}>
          <View style={styles.title}>
            <Text accessibilityRole="header" style={styles.name}>
              {item.name}
            </Text>
            <PriceTag price={item.price} id={item.id} size={20} wraps style={styles.price} />
          </View>
          <Words label="岚禾说" text={`“${item.story || '好东西,来一个就知道了。岚禾不骗人。'}”`} />
          {item.detail?.trim() ? <Words label="说明" text={item.detail.trim()} /> : null}
          {groups.map((group) => (
            <Choices key={group.title} {...group} opts={opts} onChoose={setChosen} />
          ))}
          <Reviews dishId={item.id} />
          <Text style={styles.closing}>忌口、想加点啥，到篮子里的「备注」写一句，板前照做。</Text>
        </View>
      </ScrollView>
      <View style={[styles.add, { bottom: 20 + insets.bottom }]}>
        <MainButton
          label={
            onSale
              ? `加入购物车 · ${priceLines(item.price, getMenuRate(), isMember, item.id).main}`
              : item.unavailable_text || '现在不卖'
          }
          disabled={!onSale}
          onPress={add}
        />
      </View>
    </View>
  )
}

function Words({ label, text }: { label: string; text: string }) {
  return (
    <View style={styles.box}>
      <Text style={styles.label}>{label}</Text>
      <Text style={styles.words}>{text}</Text>
    </View>
  )
}

interface ChoicesProps {
  title: string
  choices: string[]
  opts: DishOptions
  onChoose: (change: (opts: DishOptions) => DishOptions) => void
}

function Choices({ title, choices, opts, onChoose }: ChoicesProps) {
  return (
    <View style={styles.box}>
      <Text style={styles.label}>{title}</Text>
      <View style={styles.chips}>
        {choices.map((choice) => {
          const chosen = opts[title] === choice
          return (
            <Pressable
              key={choice}
              accessibilityRole="radio"
              aria-checked={chosen}
              onPress={() => onChoose((now) => ({ ...now, [title]: choice }))}
              style={[styles.chip, chosen && styles.chosen]}
            >
              <Text style={[styles.choice, chosen && styles.chosenText]}>{choice}</Text>
            </Pressable>
          )
        })}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.darkBg },
  content: { gap: 12, padding: 16 },
  title: { flexDirection: 'row', alignItems: 'flex-start', gap: 12, paddingVertical: 4 },
  // Large type in the price would leave the name one sign a line.
  name: { flex: 1, minWidth: 120, color: colors.white, fontSize: 24, lineHeight: 32, fontWeight: '800' },
  price: { flexShrink: 1 },
  box: { gap: 8, padding: 16, borderRadius: radii.lg, backgroundColor: colors.panel },
  label: { color: colors.muted, fontSize: 13, fontWeight: '600' },
  words: { color: colors.white, fontSize: 16, lineHeight: 25 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    minHeight: 40,
    justifyContent: 'center',
    paddingHorizontal: 16,
    borderRadius: 20,
    borderWidth: 1.5,
    borderColor: colors.panelSoft,
    backgroundColor: colors.panelSoft,
  },
  chosen: { borderColor: colors.goldDeep, backgroundColor: food.goldTint },
  choice: { color: colors.white, fontSize: 15 },
  chosenText: { color: food.goldInk, fontWeight: '700' },
  closing: { paddingHorizontal: 4, color: colors.muted, fontSize: 13, lineHeight: 20 },
  // A ground of its own: a faded button must not let the page show through.
  add: {
    position: 'absolute',
    left: 16,
    right: 16,
    borderRadius: 27,
    backgroundColor: colors.darkBg,
    boxShadow: '0 4px 12px rgba(0,0,0,0.16)',
  },
})
