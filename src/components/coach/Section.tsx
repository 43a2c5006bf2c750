import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { PAPER } from '@/constants/reading'
import { coachStyles } from './coachStyles'

export function Section({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  return <View style={[styles.section, style]}>{children}</View>
}

export const Title = ({ text, praise }: { text: string; praise?: string }) => (
  <Text role="heading" style={[coachStyles.title, styles.title]}>
    {text}
    {praise ? <Text style={coachStyles.good}>{praise}</Text> : null}
  </Text>
)

const styles = StyleSheet.create({
  section: {
    gap: 12,
    padding: 16,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: PAPER.line,
    backgroundColor: PAPER.bg,
  },
  title: { fontSize: 17, lineHeight: 26 },
})
