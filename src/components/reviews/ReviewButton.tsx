import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { RV } from './reviewStyles'

interface Props {
  label: string
  onPress: () => void
  /** Outlined: not the main thing to do. */
  quiet?: boolean
  /** Dimmed, and can't be pressed. */
  busy?: boolean
  style?: StyleProp<ViewStyle>
  /** Drawn with the label. */
  children?: ReactNode
}

export function ReviewButton({ label, onPress, quiet = false, busy = false, style, children }: Props) {
  return (
    <Pressable
      accessibilityRole="button"
      disabled={busy}
      onPress={onPress}
      style={({ pressed }) => [styles.button, quiet && styles.quiet, (pressed || busy) && styles.dimmed, style]}
    >
      <Text style={[styles.label, quiet && styles.quietLabel]}>{label}</Text>
      {children}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 48,
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: 26,
    borderWidth: 1,
    borderColor: RV.pine,
    backgroundColor: RV.pine,
  },
  quiet: { backgroundColor: RV.card },
  dimmed: { opacity: 0.6 },
  label: { color: '#fff', fontSize: 15, lineHeight: 21, fontWeight: '700', textAlign: 'center' },
  quietLabel: { color: RV.pine },
})
