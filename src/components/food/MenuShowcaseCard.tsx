import { memo, useEffect, useMemo, useRef, useState } from 'react'
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView, StyleSheet, Text, View } from 'react-native'
import type { MenuItem } from '@/api/menu'
import { Pressable } from '@/components/basic/Pressable'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { colors, radii } from '@/constants/theme'
import { isDiscount } from '@/lib/money'
import { keepWheel } from '@/platform/views/keepWheel'
import { useAuth } from '@/services/account/auth'
import { priceLines } from '@/services/ordering/dishes'
import { createAutoScroll } from './autoScroll'
import { DishPicture } from './DishPicture'
import { dishesAround, HEADER_HEIGHT, LIST_HEIGHT, pageAt, placeDishes, ROW_HEIGHT } from './menuWindow'

interface Props {
  items?: MenuItem[]
  onPressItem: (item: MenuItem) => void
  /** The member rate that came with this menu. */
  rate?: number | null
}

/** The menu inside a chat message: scrolls by itself until it is touched, and draws only the dishes near by. */
export function MenuShowcaseCard({ items, onPressItem, rate }: Props) {
  const isMember = useAuth(({ user }) => Boolean(user))
  const [touched, setTouched] = useState(false)
  const { dishes, height } = useMemo(() => placeDishes(items ?? []), [items])
  const [page, setPage] = useState(0)
  const list = useRef<ScrollView>(null)
  const dragged = useRef(false)
  const [pushedOn, setPushedOn] = useState(false)
  const [scroll] = useState(() =>
    createAutoScroll({
      scrollTo: (y) => list.current?.scrollTo({ y, animated: false }),
      onStop: () => setTouched(true),
    }),
  )
  const shown = useScreenShown()
  useEffect(() => {
    if (!shown) return
    scroll.arm()
    return scroll.halt
  }, [shown, scroll])
  useEffect(() => keepWheel(list.current, scroll.stop), [scroll])

  const press = useRef(onPressItem)
  press.current = onPressItem
  const [open] = useState(() => (item: MenuItem) => {
    scroll.stop()
    press.current(item)
  })

  const follow = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent
    const below = contentSize.height - layoutMeasurement.height - contentOffset.y
    setPage(pageAt(contentOffset.y))
    // The phone tells of a place only now and then, and may leave out the last one before the end.
    setPushedOn(dragged.current && Math.min(contentOffset.y, below) < ROW_HEIGHT)
  }

  return (
    <View style={styles.card}>
      <ScrollView
        ref={list}
        // Without it Android's chat would take every drag for itself. With it the chat gets what is pushed on at an end,
        // and goes the wrong way, since it stands upside down.
        nestedScrollEnabled={!pushedOn}
        keyboardShouldPersistTaps="handled"
        style={styles.list}
        contentContainerStyle={{ height }}
        scrollEventThrottle={64}
        onScroll={follow}
        showsVerticalScrollIndicator={touched}
        onTouchStart={scroll.stop}
        onScrollBeginDrag={(event) => {
          scroll.stop()
          dragged.current = true
          follow(event)
        }}
        onScrollEndDrag={() => {
          dragged.current = false
          setPushedOn(false)
        }}
        onLayout={({ nativeEvent }) => scroll.measure({ visible: nativeEvent.layout.height })}
        onContentSizeChange={(_width, content) => scroll.measure({ content })}
      >
        {dishesAround(dishes, page).map(({ item, top, header }) => (
          <View key={`${item.id}@${top}`} style={[styles.placed, { top }]}>
            {header !== '' && (
              <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.category}>
                {header}
              </Text>
            )}
            <Row item={item} rate={rate} isMember={isMember} onPress={open} />
          </View>
        ))}
      </ScrollView>
      {/* Its line stays when the words go: what lies below the card must not move under the finger. */}
      <Text style={styles.hint}>{touched ? ' ' : '往下慢慢看，碰一下就停'}</Text>
    </View>
  )
}

interface RowProps {
  item: MenuItem
  rate?: number | null
  isMember: boolean
  onPress: (item: MenuItem) => void
}

const Row = memo(function Row({ item, rate, isMember, onPress }: RowProps) {
  const { main, sub } = priceLines(item.price, rate, isMember, item.id)
  const priced = item.price !== null && item.price !== undefined
  return (
    <Pressable
      accessibilityRole="button"
      onPress={() => onPress(item)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <DishPicture item={item} emojiSize={30} style={styles.picture} />
      <Text numberOfLines={1} style={styles.name}>
        {item.name}
      </Text>
      <View style={styles.prices}>
        <Text style={priced ? styles.price : styles.unpriced}>{priced ? main : '门店价'}</Text>
        {priced && isDiscount(rate) && sub !== '' && <Text style={styles.plain}>{sub}</Text>}
      </View>
    </Pressable>
  )
})

const styles = StyleSheet.create({
  card: { borderRadius: radii.lg, backgroundColor: colors.panel, overflow: 'hidden' },
  list: { maxHeight: LIST_HEIGHT },
  placed: { position: 'absolute', left: 0, right: 0 },
  category: {
    paddingHorizontal: 12,
    height: HEADER_HEIGHT,
    paddingTop: 11,
    color: colors.muted,
    fontSize: 12,
    letterSpacing: 3,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, height: ROW_HEIGHT, paddingHorizontal: 12 },
  pressed: { backgroundColor: colors.panelSoft },
  picture: { width: 56, height: 56, borderRadius: radii.md },
  name: { flex: 1, color: colors.white, fontSize: 16, fontWeight: '600' },
  prices: { alignItems: 'flex-end' },
  price: { color: colors.white, fontSize: 16, fontWeight: '800' },
  unpriced: { color: colors.muted, fontSize: 13 },
  plain: { color: colors.fog, fontSize: 12 },
  hint: {
    marginHorizontal: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.line,
    paddingVertical: 7,
    color: colors.muted,
    fontSize: 12,
    lineHeight: 18,
    textAlign: 'center',
  },
})
