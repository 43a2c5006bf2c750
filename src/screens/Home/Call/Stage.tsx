import { Animated, StyleSheet, Text, View } from 'react-native'
import type { Indicator } from '@/companion/turn/talkStates'
import { Pressable } from '@/components/basic/Pressable'
import { dark } from '@/constants/theme'
import head from '../../../../assets/doujuan/head.webp'
import { useSwing } from './useSwing'

const BREATH_MS = 1900

const CUE_GROUNDS: Partial<Record<Indicator, string>> = { hearing: dark.success, speaking: dark.gold }

interface Props {
  indicator: Indicator
  cue: string
  /** Subtitles are on: they show the cue themselves, and would cover half of its bubble. */
  underSubtitles: boolean
  onInterrupt(): void
}

/** The companion's face, and whose turn it is. A tap anywhere on it cuts the companion short. */
export function Stage({ indicator, cue, underSubtitles, onInterrupt }: Props) {
  const scale = useSwing(BREATH_MS).interpolate({ inputRange: [0, 1], outputRange: [1, 1.02] })
  const ringing = indicator === 'ringing'
  const backgroundColor = CUE_GROUNDS[indicator]
  return (
    <Pressable
      accessibilityRole="button"
      disabled={indicator !== 'speaking'}
      onPress={onInterrupt}
      style={styles.stage}
    >
      <Animated.Image
        source={head}
        aria-hidden
        resizeMode="contain"
        style={[styles.head, { opacity: ringing ? 0.35 : 1, transform: [{ scale }] }]}
      />
      <View
        style={[
          styles.cue,
          !ringing && { backgroundColor: backgroundColor ?? dark.panel },
          underSubtitles && styles.unseen,
        ]}
      >
        <Text style={[styles.cueText, backgroundColor !== undefined && styles.onLight]}>
          {ringing ? '📞 嘟——嘟——' : cue}
        </Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  stage: { flex: 1, minHeight: 0, alignItems: 'center', justifyContent: 'center', gap: 18 },
  head: { flexShrink: 1, width: 240, height: 240 },
  cue: { paddingHorizontal: 18, paddingVertical: 9, borderRadius: 20 },
  cueText: { color: dark.white, fontSize: 15, lineHeight: 21, fontWeight: '600' },
  unseen: { opacity: 0 },
  onLight: { color: dark.darkBg },
})
