/*
 * Draws the round avatar pictures, either alone or as a radio button in a row of choices.
 * `PortraitChoice` wraps `Portrait` and passes on its size, address and ring.
 */
import type { ReactNode } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { mediaUrl } from '@/api/addresses'
import { Pressable } from '@/components/basic/Pressable'
import { PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'

interface Props {
  url: string
  /**
   * The outer width, ring and gap included, not that of the picture.
   */
  size: number
  ringed?: boolean
}

/**
 * Used both as the border's width and as the gap between border and picture.
 */
const RING = 3

/** A round picture. The ring's room is always kept, so choosing moves nothing. */
export function Portrait({ url, size, ringed = false }: Props) {
  // Border and gap take 3 each on both sides, 12 in all: a size of 96 leaves a picture of 84.
  const inner = size - 4 * RING
  return (
    <View style={[styles.ring, { borderRadius: size / 2 }, ringed && styles.ringed]}>
      <Image
        source={{ uri: mediaUrl(url) ?? undefined }}
        resizeMethod="resize"
        style={[styles.picture, { width: inner, height: inner, borderRadius: inner / 2 }]}
      />
    </View>
  )
}

/** One of several to choose from; `children` are laid over it. */
export function PortraitChoice({
  label,
  onPress,
  children,
  ...portrait
}: Props & { label: string; onPress: () => void; children?: ReactNode }) {
  // `ringed` does double duty here: it draws the ring and tells screen readers which choice is
  // checked.
  return (
    <Pressable
      accessibilityRole="radio"
      accessibilityLabel={label}
      aria-checked={portrait.ringed}
      onPress={onPress}
      style={({ pressed }) => [styles.choice, pressed && styles.pressed]}
    >
      <Portrait {...portrait} />
      {children}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  ring: { padding: RING, borderWidth: RING, borderColor: 'transparent' },
  ringed: { borderColor: colors.goldDeep },
  picture: { backgroundColor: PAPER.deep },
  choice: { alignItems: 'center' },
  pressed: { opacity: 0.7 },
})
