import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { ActivityIndicator, FlatList, StyleSheet, Text, useWindowDimensions, View, type ViewToken } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { MenuItem } from '@/api/menu'
import { track } from '@/api/track'
import { Countdown } from '@/components/basic/Countdown'
import { Pressable } from '@/components/basic/Pressable'
import { BasketCorner } from '@/components/food/BasketCorner'
import { food } from '@/constants/foodStyles'
import { colors } from '@/constants/theme'
import { device } from '@/platform/device'
import type { RouteParams } from '@/services/navigation'
import { cart, useCart } from '@/services/ordering/cart'
import { optionGroups } from '@/services/ordering/dishes'
import { CategoryRail } from './CategoryRail'
import { DishRow, rowHeight } from './DishRow'
import { type Entry, entriesOf, modeLabel } from './sections'
import { useFreeMeal, useMenu } from './useMenu'

const HEADING = 38
const BELOW_PILL = 18
const PILL = 50
const VISIBLE = { itemVisiblePercentThreshold: 40 }

export function MenuScreen() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const insets = useSafeAreaInsets()
  const { fontScale } = useWindowDimensions()
  const mode = useCart(({ dineMode }) => dineMode)
  const { menu, error } = useMenu(mode)
  const [freeMealAt, freeMealDone] = useFreeMeal()

  const entries = useMemo(() => (menu ? entriesOf(menu.categories, menu.items) : []), [menu])
  const titles = useMemo(() => entries.filter(({ item }) => !item).map(({ title }) => title), [entries])
  const [seen, setSeen] = useState('')
  const active = menu?.categories.includes(seen) ? seen : (menu?.categories[0] ?? '')
  useEffect(() => {
    if (active) track('menu_view', { item: active })
  }, [active])

  const list = useRef<FlatList<Entry>>(null)
  /** The rail has sent the list somewhere: its mark stays until a hand moves the list on. */
  const jumped = useRef(false)
  const byHand = useMemo(() => {
    const take = () => {
      jumped.current = false
    }
    return { onTouchStart: take, onScrollBeginDrag: take, ...(device.os === 'web' && { onWheel: take }) }
  }, [])

  const jumpTo = useCallback(
    (title: string) => {
      const index = entries.findIndex((entry) => entry.title === title)
      if (index < 0) return
      setSeen(title)
      jumped.current = true
      list.current?.scrollToIndex({ index, animated: true })
    },
    [entries],
  )
  const onVisible = useCallback(({ viewableItems }: { viewableItems: ViewToken<Entry>[] }) => {
    const first = viewableItems[0]?.item
    if (first && !jumped.current) setSeen(first.title)
  }, [])

  const heading = Math.ceil(HEADING * fontScale)
  const places = useMemo(() => {
    let offset = 0
    return entries.map(({ item }, index) => {
      const place = { index, offset, length: item ? rowHeight(item, fontScale) : heading }
      offset += place.length
      return place
    })
  }, [entries, heading, fontScale])

  const placeOf = useCallback(
    (_entries: unknown, index: number) => places[index] ?? { index, offset: 0, length: 0 },
    [places],
  )

  const open = useCallback((item: MenuItem) => navigation.navigate('DishDetail', { item }), [navigation])
  const add = useCallback((item: MenuItem) => (optionGroups(item).length ? open(item) : cart.add(item)), [open])
  const renderEntry = useCallback(
    ({ item: { title, item } }: { item: Entry }) =>
      item ? (
        <DishRow item={item} height={rowHeight(item, fontScale)} onOpen={open} onAdd={add} />
      ) : (
        <Text accessibilityRole="header" style={[styles.heading, { height: heading }]}>
          {title}
        </Text>
      ),
    [fontScale, heading, open, add],
  )

  const bottom = insets.bottom + BELOW_PILL
  const room = bottom + PILL + 16
  const listStyle = useMemo(() => ({ paddingHorizontal: 8, paddingBottom: room }), [room])
  const { label, next } = modeLabel(mode)

  return (
    <View style={styles.screen}>
      <View style={styles.top}>
        <Pressable
          accessibilityRole="button"
          onPress={() => cart.setDineMode(next)}
          style={({ pressed }) => [styles.mode, pressed && styles.pressed]}
        >
          <Text maxFontSizeMultiplier={1.4} style={styles.modeText}>
            {label} ⇄
          </Text>
        </Pressable>
        <View style={styles.freeMeal}>
          {freeMealAt && <Countdown small to={freeMealAt} label="🎁 霸王餐下一轮" onDone={freeMealDone} />}
        </View>
      </View>
      {menu?.banner && mode !== 'shipping' ? <Text style={styles.banner}>{menu.banner}</Text> : null}
      {error !== '' && <Text style={styles.error}>{`连不上门店后厨(${error})。确认 server 已启动。`}</Text>}
      {!menu && !error && <ActivityIndicator color={colors.gold} style={styles.wait} />}
      {menu && (
        <View style={styles.menu}>
          <CategoryRail titles={titles} active={active} bottom={room} onPress={jumpTo} />
          <FlatList
            ref={list}
            data={entries}
            keyExtractor={keyOf}
            renderItem={renderEntry}
            getItemLayout={placeOf}
            style={styles.list}
            contentContainerStyle={listStyle}
            initialNumToRender={7}
            maxToRenderPerBatch={8}
            updateCellsBatchingPeriod={16}
            windowSize={7}
            viewabilityConfig={VISIBLE}
            onViewableItemsChanged={onVisible}
            {...byHand}
            ListEmptyComponent={Empty}
          />
        </View>
      )}
      <BasketCorner labeled onOpen={() => navigation.navigate('Cart')} style={[styles.basket, { bottom }]} />
    </View>
  )
}

const keyOf = ({ key }: Entry) => key

const Empty = () => <Text style={styles.empty}>还没有上架菜品</Text>

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.darkBg },
  top: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 52,
    paddingHorizontal: 12,
    backgroundColor: colors.panel,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.line,
  },
  mode: {
    justifyContent: 'center',
    height: 36,
    paddingHorizontal: 12,
    borderRadius: 18,
    backgroundColor: colors.panelSoft,
  },
  pressed: { opacity: 0.6 },
  modeText: { color: colors.white, fontSize: 14, fontWeight: '600' },
  freeMeal: { flex: 1, alignItems: 'flex-end' },
  banner: {
    paddingHorizontal: 16,
    paddingVertical: 9,
    color: food.softInk,
    backgroundColor: food.goldTint,
    fontSize: 13,
    lineHeight: 19,
  },
  error: { paddingHorizontal: 16, paddingVertical: 10, color: colors.danger, fontSize: 13, lineHeight: 19 },
  wait: { marginTop: 48 },
  menu: { flex: 1, flexDirection: 'row' },
  list: { flex: 1 },
  heading: { paddingLeft: 4, color: colors.white, fontSize: 16, lineHeight: HEADING, fontWeight: '800' },
  empty: { marginTop: 64, color: colors.muted, fontSize: 15, textAlign: 'center' },
  basket: { position: 'absolute', right: 16 },
})
