import { StyleSheet, Text } from 'react-native'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { radii } from '@/constants/theme'
import { workshop } from '@/constants/workshopStyles'

interface Props {
  label: string
  onPress: () => void
  kind?: 'main' | 'outline' | 'text'
  icon?: IconName
  disabled?: boolean
}

/** A button on the dark ground of the workshop. In a row, buttons share its width. */
export function WorkButton({ label, onPress, kind = 'outline', icon, disabled = false }: Props) {
  const color = kind === 'main' ? workshop.base : workshop.gold
  return (
    <Pressable
      accessibilityRole="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.button, styles[kind], pressed && styles.pressed, disabled && styles.disabled]}
    >
      {icon && <Icon name={icon} size={20} color={color} />}
      <Text style={[styles.label, { color }]}>{label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 46,
    paddingHorizontal: 14,
    borderRadius: radii.md,
  },
  main: { backgroundColor: workshop.gold },
  outline: { borderWidth: 1, borderColor: workshop.edge },
  text: {},
  pressed: { opacity: 0.6 },
  disabled: { opacity: 0.4 },
  label: { fontSize: 15, fontWeight: '700', fontVariant: ['tabular-nums'] },
})
