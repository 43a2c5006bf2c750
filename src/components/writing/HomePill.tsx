import { type NavigationProp, StackActions, useNavigation } from '@react-navigation/native'
import { type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import type { RouteParams } from '@/services/navigation'

interface Props {
  word: string
  color: string
  style?: StyleProp<ViewStyle>
}

/** Leads out of the square in one step, however deep one has read into it. */
export function HomePill({ word, color, style }: Props) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const leave = () =>
    navigation.canGoBack() ? navigation.dispatch(StackActions.popToTop()) : navigation.navigate('WritingHome')
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="回豆卷首页"
      hitSlop={8}
      onPress={leave}
      style={({ pressed }) => [styles.pill, { borderColor: color }, pressed && styles.pressed, style]}
    >
      <Text style={[styles.word, { color }]}>{word}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  pill: { justifyContent: 'center', minHeight: 30, paddingHorizontal: 12, borderRadius: 15, borderWidth: 1 },
  pressed: { opacity: 0.6 },
  word: { fontSize: 13, fontWeight: '600' },
})
