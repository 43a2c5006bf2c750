import { type ReactNode, useRef } from 'react'
import { type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native'
import { BottomSheet } from '@/components/basic/BottomSheet'
import { Pressable } from '@/components/basic/Pressable'
import { coachStyles } from '@/components/coach/coachStyles'
import { PAPER } from '@/constants/reading'

interface Props {
  /** The sheet's name for a screen reader. */
  label: string
  onClose(): void
  style: StyleProp<ViewStyle>
  children: ReactNode
}

/** A sheet of paper, open while it has content. */
export function Sheet({ label, onClose, style, children }: Props) {
  const visible = Boolean(children)
  // It keeps its content while it fades out, but takes no more taps.
  const shown = useRef(children)
  if (visible) shown.current = children
  return (
    <BottomSheet
      label={label}
      visible={visible}
      onClose={onClose}
      style={[styles.sheet, !visible && styles.fading, style]}
    >
      {shown.current}
    </BottomSheet>
  )
}

export const Link = ({ label, onPress }: { label: string; onPress(): void }) => (
  <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.link, pressed && coachStyles.pressed]}>
    <Text style={styles.linkText}>{label}</Text>
  </Pressable>
)

const styles = StyleSheet.create({
  sheet: { backgroundColor: PAPER.bg },
  fading: { pointerEvents: 'none' },
  link: { alignSelf: 'center', justifyContent: 'center', minHeight: 44, marginTop: 4, paddingHorizontal: 14 },
  linkText: { color: PAPER.inkSoft, fontSize: 15 },
})
