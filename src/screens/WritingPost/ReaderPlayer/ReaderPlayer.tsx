import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { writingAudio } from '@/api/writing'
import { Icon } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { NIGHT, PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { audio } from '@/platform/sound/audio'
import { storage } from '@/platform/storage'
import { speech } from '@/services/speaking/speech'
import { PLAYER_HEIGHT } from '../reader/layout'
import { Chips } from './Chips'
import { Progress } from './Progress'
import { createReadAloud, type Effects, type Given, type ReadAloud } from './readAloud'
import { buttonSign, canPlay, statusLine } from './wording'

interface Props extends Given {
  onToggleNight(): void
  onClose(): void
}

const EFFECTS: Effects = {
  createPlayer: (source) => audio.createPlayer(source, { statusEveryMs: 500 }),
  holdBackground: () => audio.holdBackground(),
  askAudio: writingAudio,
  speech,
  storage,
}

/** The bar that reads the open post aloud, `PLAYER_HEIGHT` high. It sounds for as long as it is mounted. */
export function ReaderPlayer(props: Props) {
  return <Bar key={props.post.id} {...props} />
}

function Bar({ onToggleNight, onClose, ...given }: Props) {
  const [player] = useState(() => createReadAloud(given, EFFECTS))
  useEffect(() => {
    void player.start()
    return player.stop
  }, [player])
  useEffect(() => player.follow(given))

  const { post, night = false } = given
  const palette = night ? NIGHT : PAPER
  return (
    <View
      role="region"
      aria-label="朗读"
      style={[styles.bar, { backgroundColor: palette.deep, borderColor: palette.line }]}
    >
      <View style={styles.row}>
        <PlayButton player={player} night={night} />
        <View style={styles.words}>
          <Text numberOfLines={1} maxFontSizeMultiplier={1.1} style={[styles.title, { color: palette.ink }]}>
            {post.title}
          </Text>
          <StatusLine player={player} color={palette.inkSoft} />
          <Progress player={player} track={palette.line} />
        </View>
        <Pressable role="button" aria-label="关闭朗读" hitSlop={6} onPress={onClose} style={styles.close}>
          <Icon name="close" size={20} color={palette.inkSoft} />
        </Pressable>
      </View>
      <Chips player={player} night={night} onToggleNight={onToggleNight} />
    </View>
  )
}

function PlayButton({ player, night }: { player: ReadAloud; night: boolean }) {
  const sign = useStore(player, buttonSign)
  const enabled = useStore(player, canPlay)
  const playing = useStore(player, (state) => state.playing)
  const [ground, ink] = night ? [colors.goldDeep, NIGHT.deep] : [PAPER.ink, PAPER.bg]
  return (
    <Pressable
      role="button"
      aria-label={playing ? '暂停' : '播放'}
      aria-busy={sign === 'spinner'}
      disabled={!enabled}
      onPress={player.toggle}
      style={({ pressed }) => [styles.play, { backgroundColor: ground }, (pressed || !enabled) && styles.faint]}
    >
      {sign === 'spinner' ? <ActivityIndicator color={ink} /> : <Icon name={sign} size={24} color={ink} />}
    </Pressable>
  )
}

function StatusLine({ player, color }: { player: ReadAloud; color: string }) {
  return (
    <Text numberOfLines={1} maxFontSizeMultiplier={1.1} style={[styles.status, { color }]}>
      {useStore(player, statusLine)}
    </Text>
  )
}

const styles = StyleSheet.create({
  bar: { height: PLAYER_HEIGHT, borderTopWidth: 1, paddingHorizontal: 14, paddingTop: 5 },
  row: { height: 52, flexDirection: 'row', alignItems: 'center', gap: 12 },
  play: { width: 42, height: 42, borderRadius: 21, alignItems: 'center', justifyContent: 'center' },
  faint: { opacity: 0.6 },
  words: { flex: 1 },
  title: { fontSize: 14, lineHeight: 20, fontWeight: '600', marginRight: 32 },
  status: { fontSize: 11, lineHeight: 16, fontVariant: ['tabular-nums'] },
  close: { position: 'absolute', top: -5, right: -10, padding: 8 },
})
