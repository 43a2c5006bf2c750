import { StyleSheet, Text } from 'react-native'
import { colors } from '@/constants/theme'
import { Pressable } from './Pressable'

/** The quiet way out at the foot of a sheet. */
export function SheetClose({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      hitSlop={10}
      onPress={onPress}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      <Text style={styles.label}>{label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: { alignSelf: 'center', marginTop: 12, paddingHorizontal: 24, paddingVertical: 8 },
  pressed: { opacity: 0.6 },
  label: { color: colors.muted, fontSize: 15 },
})
