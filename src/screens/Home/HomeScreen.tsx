import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { FlatList, Pressable, StyleSheet, Text } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { fetchMenu, type MenuResponse } from '@/api/menu'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { BasketCorner } from '@/components/food/BasketCorner'
import { MenuShowcaseCard } from '@/components/food/MenuShowcaseCard'
import { colors, radii } from '@/constants/theme'
import { useOrderWatch } from '@/services/ordering/orderWatch'
import { HomeTalk } from './HomeTalk'

interface Entry {
  name: string
  title: string
}

/** Until the home chat is here: the way to every screen that is built, and the menu as the chat will show it. */
export function HomeScreen({ entries = [] }: { entries?: Entry[] }) {
  const insets = useSafeAreaInsets()
  const navigation = useNavigation<{ navigate(name: string, params?: object): void }>()
  const order = useOrderWatch((state) => state.active)
  const [menu, setMenu] = useState<MenuResponse | null>(null)
  useEffect(() => void fetchMenu().then(setMenu, () => {}), [])
  return (
    <KeyboardSafeView>
      <FlatList
        data={entries}
        keyExtractor={({ name }) => name}
        contentContainerStyle={[styles.list, { paddingTop: insets.top + 24 }]}
        ListHeaderComponent={<Text style={styles.heading}>岚禾</Text>}
        ListFooterComponent={
          menu && (
            <MenuShowcaseCard
              items={menu.items}
              rate={menu.app_discount_rate}
              onPressItem={(item) => navigation.navigate('DishDetail', { item })}
            />
          )
        }
        renderItem={({ item }) => (
          <Pressable
            accessibilityRole="button"
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
            onPress={() => navigation.navigate(item.name, item.name === 'Pickup' && order ? { order } : undefined)}
          >
            <Text style={styles.title}>{item.title}</Text>
          </Pressable>
        )}
      />
      <BasketCorner
        showAsk={false}
        style={[styles.basket, { top: insets.top + 24 }]}
        onOpen={() => navigation.navigate('Cart')}
      />
      <HomeTalk bottom={insets.bottom} />
    </KeyboardSafeView>
  )
}

const styles = StyleSheet.create({
  // 豆卷 stands over the end of the list.
  list: { paddingHorizontal: 20, paddingBottom: 140, gap: 10 },
  heading: { color: colors.white, fontSize: 30, fontWeight: '800', marginBottom: 12 },
  row: {
    backgroundColor: colors.panel,
    borderRadius: radii.md,
    minHeight: 52,
    justifyContent: 'center',
    paddingHorizontal: 16,
  },
  basket: { position: 'absolute', right: 20 },
  pressed: { backgroundColor: colors.panelSoft },
  title: { color: colors.white, fontSize: 17 },
})
