import { StyleSheet, Text, View } from 'react-native'
import type { Chat } from '@/companion/turn/chat/chat'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { dark, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'

interface Props {
  captions: Chat['captions']
  cue: string
  hearing: boolean
}

/** Floats over the foot of the stage, so that a growing line moves nothing; touches go through. */
export function Subtitles({ captions, cue, hearing }: Props) {
  const userSubtitle = useStore(captions, (now) => now.userSubtitle)
  const aiSubtitle = useStore(captions, (now) => now.aiSubtitle)
  return (
    <View style={styles.panel}>
      <View style={styles.head}>
        <View style={[styles.lamp, hearing && styles.lit]} />
        <Text style={styles.title}>实时字幕</Text>
        <Text numberOfLines={1} style={styles.cue}>
          {cue}
        </Text>
      </View>
      {userSubtitle !== '' && (
        <Text numberOfLines={2} style={[styles.line, styles.mine]}>
          你：{userSubtitle}
        </Text>
      )}
      <Text numberOfLines={3} style={styles.line}>
        岚禾：{aiSubtitle || (hearing ? '正在听你说话…' : '你说，我在。')}
      </Text>
      <AiGenLabel voice dark />
    </View>
  )
}

const styles = StyleSheet.create({
  panel: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    gap: 4,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderRadius: radii.lg,
    backgroundColor: dark.panel,
    pointerEvents: 'none',
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6, marginBottom: 2 },
  lamp: { width: 7, height: 7, borderRadius: 4, backgroundColor: dark.gold },
  lit: { backgroundColor: dark.success },
  title: { color: dark.gold, fontSize: 12, fontWeight: '700' },
  cue: { flex: 1, color: dark.muted, fontSize: 12, textAlign: 'right' },
  line: { color: dark.white, fontSize: 15, lineHeight: 22 },
  mine: { color: dark.muted },
})
