/*
 * Shows a note and a column of titled cards, chosen by the `kind` in the route. The texts come
 * from `listOfKind`; this screen merely lays them out.
 */
import { type RouteProp, useRoute } from '@react-navigation/native'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import type { RouteParams } from '@/services/navigation'
import { listOfKind } from './lists'

export function InfoListScreen() {
  // The route may come without params; `listOfKind` is then asked with undefined.
  const { note, items } = listOfKind(useRoute<RouteProp<RouteParams, 'InfoList'>>().params?.kind)
  const { bottom } = useSafeAreaInsets()
  // The bottom padding adds 24 to the safe area, so an inset of 34 gives 58. Names serve as keys,
  // so they must differ within a list.
  return (
    <ScrollView contentContainerStyle={[styles.content, { paddingBottom: bottom + 24 }]}>
      <Text style={styles.note}>{note}</Text>
      {items.map(({ name, desc }) => (
        <View key={name} style={styles.card}>
          <Text accessibilityRole="header" style={styles.name}>
            {name}
          </Text>
          <Text style={styles.desc}>{desc}</Text>
        </View>
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  content: { gap: 10, padding: 16 },
  note: { paddingHorizontal: 4, paddingBottom: 2, color: colors.muted, fontSize: 13, lineHeight: 20 },
  card: { gap: 6, padding: 16, borderRadius: radii.lg, backgroundColor: colors.panel },
  name: { color: food.goldInk, fontSize: 16, lineHeight: 23, fontWeight: '700' },
  desc: { color: colors.white, fontSize: 14, lineHeight: 22 },
})
