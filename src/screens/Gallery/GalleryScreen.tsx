import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { memo, useEffect, useState } from 'react'
import { ActivityIndicator, FlatList, Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { GalleryItem } from '@/api/gallery'
import type { MenuItem } from '@/api/menu'
import { CardButton } from '@/components/basic/DimmedCard'
import { Pressable } from '@/components/basic/Pressable'
import { dark, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import type { RouteParams } from '@/services/navigation'
import { addressOf, createGallery } from './gallery'
import { Viewer } from './Viewer'

const GAP = 12

export function GalleryScreen() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const [gallery] = useState(() => createGallery(navigation.isFocused))
  const { items, failed, dishes, selected, sharing } = useStore(gallery)
  useEffect(() => gallery.load(), [gallery])

  const openDish = (item: MenuItem) => {
    gallery.select(null)
    navigation.navigate('DishDetail', { item })
  }

  return (
    <View style={styles.screen}>
      {failed ? <NotLoaded onRetry={gallery.load} /> : <Grid items={items} onSelect={gallery.select} />}
      {selected && (
        <Viewer
          item={selected}
          dish={dishes.get(selected.sku)}
          sharing={sharing === selected}
          onShare={() => void gallery.share(selected)}
          onDish={openDish}
          onClose={() => gallery.select(null)}
        />
      )}
    </View>
  )
}

function NotLoaded({ onRetry }: { onRetry: () => void }) {
  return (
    <View style={styles.middle}>
      <Text accessibilityRole="alert" style={styles.emptyTitle}>
        图库没加载出来
      </Text>
      <View style={styles.retry}>
        <CardButton label="再试一次" onPress={onRetry} />
      </View>
    </View>
  )
}

type OnSelect = (item: GalleryItem) => void

const Grid = memo(function Grid({ items, onSelect }: { items: GalleryItem[] | null; onSelect: OnSelect }) {
  const { bottom } = useSafeAreaInsets()
  const side = (useWindowDimensions().width - 3 * GAP) / 2
  if (!items) return <ActivityIndicator accessibilityLabel="正在加载" color={dark.gold} style={styles.middle} />
  if (items.length === 0) {
    return (
      <View style={styles.middle}>
        <Text aria-hidden style={styles.emptySign}>
          🖼
        </Text>
        <Text accessibilityRole="header" style={styles.emptyTitle}>
          图库还空着
        </Text>
        <Text style={styles.line}>专业拍摄的高级图和视频正在路上。</Text>
      </View>
    )
  }
  return (
    <FlatList
      data={items}
      numColumns={2}
      initialNumToRender={5}
      keyExtractor={(item) => item.file || item.url}
      renderItem={({ item }) => <Tile item={item} side={side} onSelect={onSelect} />}
      ListHeaderComponent={<Text style={styles.intro}>看上哪张随便发圈——就是帮岚禾吆喝。看饿了直接点菜。</Text>}
      columnWrapperStyle={styles.pair}
      contentContainerStyle={{ padding: GAP, paddingBottom: bottom + 2 * GAP }}
    />
  )
})

function Tile({ item, side, onSelect }: { item: GalleryItem; side: number; onSelect: OnSelect }) {
  const isPicture = item.type === 'image'
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${isPicture ? '图片' : '视频'}：${item.title || item.file}`}
      onPress={() => onSelect(item)}
      style={({ pressed }) => [{ width: side }, pressed && styles.pressed]}
    >
      {isPicture ? (
        <Image source={{ uri: addressOf(item) }} resizeMethod="resize" style={[styles.tile, { height: side }]} />
      ) : (
        <View style={[styles.tile, styles.film, { height: side }]}>
          <Text style={styles.play}>{'▶\ufe0f'}</Text>
          <Text style={styles.line}>视频</Text>
        </View>
      )}
      <Text numberOfLines={1} style={styles.caption}>
        {item.title}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: dark.darkBg },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, padding: 24 },
  emptySign: { color: dark.muted, fontSize: 44 },
  emptyTitle: { color: dark.white, fontSize: 18, fontWeight: '700' },
  retry: { width: 200, marginTop: 12 },
  line: { color: dark.muted, fontSize: 13, lineHeight: 20 },
  intro: { color: dark.muted, fontSize: 12, lineHeight: 20 },
  pair: { gap: GAP, marginTop: GAP },
  pressed: { opacity: 0.8 },
  tile: { width: '100%', borderRadius: radii.md, backgroundColor: dark.panel },
  film: { alignItems: 'center', justifyContent: 'center', gap: 6 },
  play: { color: dark.gold, fontSize: 36 },
  caption: { marginTop: 6, color: dark.white, fontSize: 14, lineHeight: 20 },
})
