/*
 * Shows two tiles of equal width side by side, built from one table that holds each tile's words
 * and what its tap does. Both open functions are called with the navigation object, so the
 * rendering needs no case for either.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { openGame } from '@/services/navigation'
import { ensureWriterProfile } from '@/services/writing/writerProfile'
import type { StageNavigation } from '../useStage'
import { circle, stageStylesOf } from './stageStyles'

/**
 * title is also the React key, so it must differ from tile to tile. name is what a screen reader
 * says in place of the visible words.
 */
const TILES = [
  { badge: '🎮', title: '玩游戏', more: '逛真的苇溪庄', name: '玩游戏：苇溪庄街坊', open: openGame },
  {
    badge: '＋',
    title: '大家在写',
    more: '看看 · 也写一篇',
    name: '大家在写，你也写一篇',
    // void drops the result, so nothing here waits for it; the square is only named as the target.
    open: (navigation: StageNavigation) => void ensureWriterProfile(navigation, 'WritingSquare'),
  },
]

/** The ways to the neighbourhood game and to the square. */
export function JuryPlus({ navigation, night }: { navigation: StageNavigation; night: boolean }) {
  return (
    <View style={styles.row}>
      {TILES.map(({ badge, title, more, name, open }) => (
        <Pressable
          key={title}
          accessibilityRole="button"
          accessibilityLabel={name}
          onPress={() => open(navigation)}
          style={({ pressed }) => [
            styles.tile,
            { backgroundColor: stageStylesOf(night).tile },
            pressed && styles.pressed,
          ]}
        >
          <View style={styles.badge}>
            <Text allowFontScaling={false} style={styles.sign}>
              {badge}
            </Text>
          </View>
          <View style={styles.words}>
            <Text numberOfLines={1} style={styles.title}>
              {title}
            </Text>
            <Text numberOfLines={1} style={styles.more}>
              {more}
            </Text>
          </View>
        </Pressable>
      ))}
    </View>
  )
}

/**
 * One cream serves day and night, because the tile is a dark green in both.
 */
const CREAM = '#F4F1E6'

/**
 * The words take what the badge of 34 leaves of a tile, and each of their two lines is cut short
 * when it does not fit.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8, paddingHorizontal: 12 },
  tile: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8, padding: 8, borderRadius: 18 },
  pressed: { opacity: 0.8 },
  badge: { ...circle(34), alignItems: 'center', justifyContent: 'center', backgroundColor: '#DCC7A6' },
  sign: { color: '#1F4A36', fontSize: 17, lineHeight: 22, fontWeight: '700' },
  words: { flex: 1 },
  title: { color: CREAM, fontSize: 15, lineHeight: 20, fontWeight: '700' },
  more: { color: '#BFD3C2', fontSize: 11, lineHeight: 15 },
})
