import { StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { cloth } from './DoujuanLive/cloth'

interface Props {
  text: string
  onPress?: () => void
  /** The side of the row on which the bubble and its tail stand. */
  align?: 'left' | 'right'
}

/** What the mascot says, above its head. */
export function DoujuanBubble({ text, onPress, align = 'right' }: Props) {
  if (!text) return null
  return (
    <Pressable
      accessibilityRole="button"
      disabled={!onPress}
      onPress={onPress}
      style={[styles.bubble, { alignSelf: align === 'left' ? 'flex-start' : 'flex-end' }]}
    >
      <Text maxFontSizeMultiplier={1.5} style={styles.text}>
        {text}
      </Text>
      <View style={[styles.tail, align === 'left' ? { left: 22 } : { right: 22 }]} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  bubble: {
    maxWidth: 220,
    marginBottom: 10,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: cloth.edge,
    backgroundColor: cloth.paper,
    boxShadow: '0 2px 8px rgba(42, 37, 33, 0.12)',
  },
  text: { color: cloth.ink, fontSize: 13, lineHeight: 18 },
  tail: {
    position: 'absolute',
    bottom: -6,
    width: 10,
    height: 10,
    borderRightWidth: 1,
    borderBottomWidth: 1,
    borderColor: cloth.edge,
    backgroundColor: cloth.paper,
    transform: [{ rotate: '45deg' }],
  },
})
