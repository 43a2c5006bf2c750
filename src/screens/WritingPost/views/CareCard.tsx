import { useEffect } from 'react'
import { Animated, StyleSheet, Text, View } from 'react-native'
import type { MenuItem } from '@/api/menu'
import { petText } from '@/companion/mascot/activity'
import { easeOut, to, useAnimatedValue } from '@/components/basic/animation'
import { Icon } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { food } from '@/constants/foodStyles'
import { PAPER } from '@/constants/reading'
import { radii } from '@/constants/theme'
import type { Care } from '../reader/post'
import { pressedStyle } from './letterStyles'

interface Props {
  care: Care
  /** The height of a bar that would else cover it. */
  lift: number
  onClose(): void
  onOpenDish(item: MenuItem): void
  onSnack(say: string): void
}

/** What the mascot has to say to someone who has read to the end. */
export function CareCard({ care: { kind, line, item, action }, lift, onClose, onOpenDish, onSnack }: Props) {
  const opacity = useAnimatedValue()
  useEffect(() => to(opacity, 1, 360, easeOut).start(), [opacity])

  const closing = (step: () => void) => () => {
    onClose()
    step()
  }

  return (
    <Animated.View style={[styles.card, { opacity, bottom: 74 + lift }]}>
      <DoujuanLive size={66} state={kind === 'food' ? 'happy' : 'idle'} shadow={false} />
      <View style={styles.words}>
        <Text accessibilityLiveRegion="polite" style={styles.line}>
          {petText(line)}
        </Text>
        {kind === 'food' && item && (
          <Pressable
            accessibilityRole="button"
            hitSlop={6}
            onPress={closing(() => onOpenDish(item))}
            style={({ pressed }) => [styles.pill, pressed && pressedStyle]}
          >
            <Text style={styles.pillText}>{action?.label || '看看'}</Text>
          </Pressable>
        )}
        {kind === 'care' && action && (
          <Pressable accessibilityRole="button" hitSlop={12} onPress={closing(() => onSnack(action.say))}>
            <Text style={styles.link}>{`${action.label} ›`}</Text>
          </Pressable>
        )}
      </View>
      <Pressable accessibilityRole="button" accessibilityLabel="不用了" onPress={onClose} style={styles.close}>
        <Icon name="close" size={18} color={PAPER.inkSoft} />
      </Pressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  card: {
    position: 'absolute',
    left: 12,
    right: 12,
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 14,
    borderRadius: radii.lg,
    backgroundColor: PAPER.bgSoft,
    boxShadow: '0 6px 22px rgba(42,28,12,0.24)',
  },
  words: {
    flex: 1,
    alignItems: 'flex-start',
    justifyContent: 'center',
    gap: 8,
    minHeight: 90,
    padding: 12,
    paddingRight: 0,
  },
  line: { color: PAPER.ink, fontSize: 14, lineHeight: 22 },
  pill: { paddingHorizontal: 16, paddingVertical: 7, borderRadius: 999, backgroundColor: PAPER.ink },
  pillText: { color: PAPER.bgSoft, fontSize: 13, lineHeight: 18, fontWeight: '600' },
  link: { color: food.goldInk, fontSize: 13, lineHeight: 20 },
  close: { alignSelf: 'flex-start', alignItems: 'center', justifyContent: 'center', width: 44, height: 44 },
})
