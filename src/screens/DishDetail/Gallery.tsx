import { useState } from 'react'
import { Image, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import type { MenuItem } from '@/api/menu'
import { BASE_URL } from '@/api/server'
import { whileLaidOut } from '@/components/basic/whileLaidOut'
import { food } from '@/constants/foodStyles'
import { colors } from '@/constants/theme'
import { dishImageSources } from '@/services/ordering/dishes'

const SHAPE = 0.82

export function Gallery({ item }: { item: MenuItem }) {
  const { width } = useWindowDimensions()
  const [page, setPage] = useState(0)
  const sources = dishImageSources(item, BASE_URL)
  const size = { width, height: Math.round(width * SHAPE) }

  if (!sources.length) {
    return (
      <View style={[styles.plate, size]}>
        <Text allowFontScaling={false} style={styles.emoji}>
          {item.emoji}
        </Text>
      </View>
    )
  }
  const several = sources.length > 1
  return (
    <View style={size}>
      <ScrollView
        horizontal
        pagingEnabled
        bounces={false}
        overScrollMode="never"
        scrollEnabled={several}
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={32}
        onScroll={whileLaidOut(({ x }) => {
          const at = Math.round(x / Math.max(1, width))
          setPage(Math.max(0, Math.min(sources.length - 1, at)))
        })}
      >
        {sources.map((source) => (
          <View key={typeof source === 'number' ? source : source.uri} style={[styles.table, size]}>
            <Image source={source} resizeMode="cover" fadeDuration={120} style={size} />
          </View>
        ))}
      </ScrollView>
      {several && (
        <>
          <View style={styles.counter}>
            <Text style={styles.number}>{`${page + 1} / ${sources.length}`}</Text>
          </View>
          <View style={styles.dots}>
            {sources.map((source, index) => (
              <View
                key={typeof source === 'number' ? source : source.uri}
                style={[styles.dot, index === page && styles.current]}
              />
            ))}
          </View>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  plate: { alignItems: 'center', justifyContent: 'center', backgroundColor: food.plate },
  table: { backgroundColor: food.table },
  emoji: { fontSize: 120 },
  counter: {
    position: 'absolute',
    top: 12,
    right: 12,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 12,
    backgroundColor: 'rgba(0,0,0,0.45)',
    pointerEvents: 'none',
  },
  number: { color: '#fff', fontSize: 12, fontWeight: '600', fontVariant: ['tabular-nums'] },
  dots: {
    position: 'absolute',
    bottom: 12,
    left: 0,
    right: 0,
    flexDirection: 'row',
    justifyContent: 'center',
    gap: 6,
    pointerEvents: 'none',
  },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: 'rgba(255,255,255,0.75)' },
  current: { width: 20, backgroundColor: colors.gold },
})
