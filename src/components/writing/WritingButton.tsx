import { ActivityIndicator, type StyleProp, StyleSheet, Text, type TextStyle, type ViewStyle } from 'react-native'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { colors, radii } from '@/constants/theme'

interface Props {
  label: string
  onPress: () => void
  icon?: IconName
  /** Filled with gold; otherwise the button is outlined. */
  gold?: boolean
  disabled?: boolean
  /** Faded, but it can be pressed. */
  dimmed?: boolean
  spinning?: boolean
  style?: StyleProp<ViewStyle>
  labelStyle?: StyleProp<TextStyle>
}

/** The button of the writing screens. */
export function WritingButton({
  label,
  onPress,
  icon,
  gold,
  disabled = false,
  dimmed,
  spinning,
  style,
  labelStyle,
}: Props) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-busy={spinning}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        buttonStyles.button,
        gold ? buttonStyles.gold : buttonStyles.outlined,
        (pressed || disabled || dimmed) && buttonStyles.faded,
        style,
      ]}
    >
      {icon && <Icon name={icon} size={18} color={colors.white} />}
      {spinning ? (
        <ActivityIndicator color={colors.white} />
      ) : (
        <Text style={[buttonStyles.buttonText, labelStyle]}>{label}</Text>
      )}
    </Pressable>
  )
}

export const buttonStyles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 52,
    paddingHorizontal: 12,
    borderRadius: radii.lg,
  },
  gold: { backgroundColor: colors.gold },
  outlined: { borderWidth: 1, borderColor: colors.goldDeep, backgroundColor: colors.panel },
  faded: { opacity: 0.5 },
  buttonText: { flexShrink: 1, color: colors.white, fontSize: 15, fontWeight: '700', textAlign: 'center' },
})
