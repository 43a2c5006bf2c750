import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { chatStyles } from './chatStyles'

interface Props {
  icon: IconName
  label: string
  onPress: () => void
  color?: string
  style?: StyleProp<ViewStyle>
}

export function RoundButton({ icon, label, onPress, color = chatStyles.ink, style }: Props) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      style={({ pressed }) => [styles.button, style, pressed && chatStyles.pressed]}
    >
      <Icon name={icon} size={24} color={color} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
})
