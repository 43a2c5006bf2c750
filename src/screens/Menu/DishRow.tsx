import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { MenuItem } from '@/api/menu'
import { Pressable } from '@/components/basic/Pressable'
import { DishPicture } from '@/components/food/DishPicture'
import { PriceTag } from '@/components/food/PriceTag'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { stockNote } from './sections'

const PHOTO = 110
const GAP = 8

const PADDING = 8
/** Name and story on two lines each, and the price. */
const WORDS = 116
const NOTE = 15

/** Rows have room for the longest texts, so that the list knows its length before it is drawn. */
export const rowHeight = (item: MenuItem, fontScale: number): number =>
  GAP + 2 * PADDING + Math.max(PHOTO, Math.ceil((WORDS + (stockNote(item) ? NOTE : 0)) * fontScale))

interface Props {
  item: MenuItem
  height: number
  onOpen: (item: MenuItem) => void
  onAdd: (item: MenuItem) => void
}

export const DishRow = memo(function DishRow({ item, height, onOpen, onAdd }: Props) {
  const note = stockNote(item)
  const offSale = item.available === false
  return (
    <View style={[styles.card, { height: height - GAP }, offSale && styles.offSale]}>
      {/* Beside the round button, not around it: one button must not hold another. */}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${item.name}，${item.story || ''}`}
        onPress={() => onOpen(item)}
        style={({ pressed }) => [StyleSheet.absoluteFill, styles.ground, pressed && styles.pressed]}
      />
      <DishPicture item={item} emojiSize={52} style={styles.photo} />
      <View style={styles.words}>
        <View aria-hidden style={styles.through}>
          <Text numberOfLines={2} style={styles.name}>
            {item.name}
          </Text>
          <Text numberOfLines={2} style={styles.story}>
            {item.story || ' '}
          </Text>
        </View>
        <View style={styles.foot}>
          <PriceTag price={item.price} id={item.id} style={styles.price} />
          {!offSale && (
            <Pressable
              accessibilityRole="button"
              accessibilityLabel={`把${item.name}加入购物车`}
              onPress={() => onAdd(item)}
              style={styles.reach}
            >
              {({ pressed }) => (
                <View style={[styles.add, pressed && styles.adding]}>
                  <View style={styles.across} />
                  <View style={styles.down} />
                </View>
              )}
            </Pressable>
          )}
        </View>
        {note !== '' && (
          <View style={styles.through}>
            <Text numberOfLines={1} style={[styles.note, offSale && styles.offNote]}>
              {note}
            </Text>
          </View>
        )}
      </View>
    </View>
  )
})

const styles = StyleSheet.create({
  card: {
    marginBottom: GAP,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: PADDING,
  },
  ground: { borderRadius: radii.lg, backgroundColor: colors.panel },
  through: { pointerEvents: 'none' },
  pressed: { backgroundColor: colors.panelSoft },
  offSale: { opacity: 0.55 },
  photo: { width: PHOTO, height: PHOTO, borderRadius: radii.md, pointerEvents: 'none' },
  words: { flex: 1, pointerEvents: 'box-none' },
  name: { color: colors.white, fontSize: 16, lineHeight: 20, fontWeight: '700' },
  story: { marginTop: 2, color: colors.muted, fontSize: 12, lineHeight: 16 },
  foot: { flexDirection: 'row', alignItems: 'flex-end', marginTop: 3, pointerEvents: 'box-none' },
  price: { flex: 1, pointerEvents: 'none' },
  // Ten points of touch around the circle, also where it lies at the card's edge.
  reach: { margin: -10, padding: 10 },
  add: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 30,
    height: 30,
    borderRadius: 15,
    backgroundColor: food.basket,
  },
  adding: { transform: [{ scale: 0.88 }], opacity: 0.85 },
  // Drawn, as a "＋" of text sits elsewhere in every font.
  across: { position: 'absolute', width: 14, height: 2.5, borderRadius: 2, backgroundColor: food.onBasket },
  down: { position: 'absolute', width: 2.5, height: 14, borderRadius: 2, backgroundColor: food.onBasket },
  note: { color: colors.danger, fontSize: 11, lineHeight: NOTE },
  offNote: { color: colors.white },
})
