import { memo, useEffect, useRef } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors } from '@/constants/theme'
import { iconOf, railTitle } from './sections'

const WIDTH = 62
const ENTRY = 68
const FOLLOWS_AFTER_MS = 100

interface Props {
  titles: string[]
  active: string
  bottom: number
  onPress: (title: string) => void
}

export const CategoryRail = memo(function CategoryRail({ titles, active, bottom, onPress }: Props) {
  const rail = useRef<ScrollView>(null)
  const height = useRef(0)
  const top = useRef(0)

  // The marked entry is always one that can be seen. With a new menu the mark may move twice at once, and a phone doesn't
  // call back a rail that has only just set off: it takes it for one that is there already.
  useEffect(() => {
    const timer = setTimeout(() => {
      const y = titles.indexOf(active) * ENTRY
      if (y < 0 || !height.current) return
      const seen = y >= top.current && y + ENTRY <= top.current + height.current - bottom
      if (!seen) rail.current?.scrollTo({ y: Math.max(0, y - (height.current - bottom - ENTRY) / 2), animated: true })
    }, FOLLOWS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [titles, active, bottom])

  return (
    <ScrollView
      ref={rail}
      accessibilityRole="tablist"
      accessibilityLabel="菜品分类"
      style={styles.rail}
      contentContainerStyle={{ paddingBottom: bottom }}
      showsVerticalScrollIndicator={false}
      // With fewer events, Android leaves out the last, which tells where the rail came to rest.
      scrollEventThrottle={16}
      onLayout={({ nativeEvent }) => {
        height.current = nativeEvent.layout.height
      }}
      onScroll={({ nativeEvent }) => {
        top.current = nativeEvent.contentOffset.y
      }}
    >
      {titles.map((title) => {
        const chosen = title === active
        return (
          <Pressable
            key={title}
            accessibilityRole="tab"
            accessibilityLabel={title}
            aria-selected={chosen}
            onPress={() => onPress(title)}
            style={[styles.entry, chosen && styles.chosen]}
          >
            {chosen && <View style={styles.bar} />}
            <Text allowFontScaling={false} style={styles.icon}>
              {iconOf(title)}
            </Text>
            <Text allowFontScaling={false} numberOfLines={2} style={[styles.title, chosen && styles.chosenTitle]}>
              {railTitle(title)}
            </Text>
          </Pressable>
        )
      })}
    </ScrollView>
  )
})

const styles = StyleSheet.create({
  rail: { flexGrow: 0, flexShrink: 0, width: WIDTH, backgroundColor: colors.panelSoft },
  entry: { height: ENTRY, alignItems: 'center', justifyContent: 'center', paddingHorizontal: 5 },
  chosen: { backgroundColor: colors.darkBg },
  bar: {
    position: 'absolute',
    left: 0,
    top: 16,
    bottom: 16,
    width: 3,
    borderTopRightRadius: 3,
    borderBottomRightRadius: 3,
    backgroundColor: food.basket,
  },
  icon: { fontSize: 19, lineHeight: 25 },
  title: { color: colors.muted, fontSize: 12, lineHeight: 15, textAlign: 'center' },
  chosenTitle: { color: colors.white, fontWeight: '700' },
})
