import type { ReactNode } from 'react'
import { type PressableProps, StyleSheet, Text } from 'react-native'
import { Icon, type IconName } from './Icon'
import { Pressable } from './Pressable'

interface Props extends Pick<PressableProps, 'accessibilityLabel' | 'hitSlop' | 'onPress'> {
  icon: IconName
  word: string
  /** It stands on a dark ground. */
  night: boolean
  /** Drawn over the pill. */
  children?: ReactNode
}

/** A small outlined button for a top bar. */
export function BarPill({ icon, word, night, children, ...button }: Props) {
  const color = night ? '#E8DFD0' : '#2F4A35'
  return (
    <Pressable
      accessibilityRole="button"
      hitSlop={8}
      {...button}
      style={({ pressed }) => [styles.pill, { borderColor: color }, pressed && styles.pressed]}
    >
      <Icon name={icon} size={15} color={color} />
      <Text style={[styles.word, { color }]}>{word}</Text>
      {children}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 30,
    paddingHorizontal: 10,
    borderRadius: 15,
    borderWidth: 1,
  },
  pressed: { opacity: 0.6 },
  word: { fontSize: 13, fontWeight: '600' },
})
