import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { PAPER } from '@/constants/reading'

interface Props {
  /** Where the mascot stands; the tail points there. */
  speaker: 'above' | 'below'
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** What the mascot says on a page of paper, as wide as the page. */
export function SpeechBox({ speaker, style, children }: Props) {
  return (
    <View style={[styles.box, style]}>
      <View style={[styles.tail, styles[speaker]]} />
      {children}
    </View>
  )
}

export const speechPaper = { borderWidth: 1, borderColor: PAPER.line, backgroundColor: '#FFFCF5' }

const styles = StyleSheet.create({
  box: { ...speechPaper, alignSelf: 'stretch', paddingHorizontal: 16, paddingVertical: 14, borderRadius: 20 },
  tail: {
    ...speechPaper,
    position: 'absolute',
    alignSelf: 'center',
    width: 13,
    height: 13,
    borderRightWidth: 0,
    borderBottomWidth: 0,
  },
  above: { top: -7, transform: [{ rotate: '45deg' }] },
  below: { bottom: -7, transform: [{ rotate: '225deg' }] },
})
