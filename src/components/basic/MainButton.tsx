import { ActivityIndicator, type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native'
import { food } from '@/constants/foodStyles'
import { Pressable } from './Pressable'

interface Props {
  label: string
  onPress: () => void
  /** Shows that the press is being carried out; further ones are ignored. */
  busy?: boolean
  /** Stands there faded and can't be pressed. */
  disabled?: boolean
  style?: StyleProp<ViewStyle>
}

/** The one thing to do on a page. */
export function MainButton({ label, onPress, busy = false, disabled = false, style }: Props) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-busy={busy}
      aria-disabled={busy || disabled}
      disabled={busy || disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        pressed && styles.pressed,
        busy && styles.busy,
        disabled && styles.disabled,
        style,
      ]}
    >
      {busy ? (
        <ActivityIndicator color={food.onBasket} />
      ) : (
        // Larger, it would take the room of the page that it stands below.
        <Text maxFontSizeMultiplier={1.6} style={styles.label}>
          {label}
        </Text>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 54,
    paddingHorizontal: 16,
    borderRadius: 27,
    backgroundColor: food.basket,
  },
  pressed: { opacity: 0.85 },
  busy: { opacity: 0.6 },
  disabled: { opacity: 0.5 },
  label: { color: food.onBasket, fontSize: 17, fontWeight: '700', textAlign: 'center' },
})
