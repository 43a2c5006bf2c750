import { StatusBar, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { Call } from '@/companion/call/call'
import type { Chat } from '@/companion/turn/chat/chat'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { useBack } from '@/components/basic/useBack'
import { useLightStatusBar } from '@/components/basic/useLightStatusBar'
import { dark } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { chatStyles } from '../chatStyles'
import { cueText, runningTime } from './callRules'
import { Ordered } from './Ordered'
import { Stage } from './Stage'
import { Subtitles } from './Subtitles'
import { UserBadge } from './UserBadge'

/** Stands in place of the whole chat while a call runs. */
export function CallScreen({ chat, call }: { chat: Chat; call: Call }) {
  const indicator = useStore(chat.state, (state) => state.indicator)
  const muted = useStore(call, (state) => state.muted)
  const captionsOn = useStore(call, (state) => state.captionsOn)
  const failure = useStore(chat.captions, ({ failed, aiSubtitle }) => (failed ? aiSubtitle : ''))
  const { top, bottom } = useSafeAreaInsets()
  useLightStatusBar()
  useBack(true, call.hangup)
  const ringing = indicator === 'ringing'
  const subtitled = captionsOn && !ringing
  // Without subtitles a call that can't reach the server would only fall silent.
  const cue = cueText(indicator, muted, subtitled ? '' : failure)
  const paddingTop = Math.max(top, StatusBar.currentHeight || 24) + 12

  return (
    <View style={[styles.ground, { paddingTop, paddingBottom: bottom + 22 }]}>
      <View style={styles.top}>
        <Text accessibilityRole="header" style={styles.name}>
          岚禾 · 苇溪庄店
        </Text>
        <Text style={styles.time}>{ringing ? '正在接通岚禾…' : <RunningTime call={call} />}</Text>
        <AiGenLabel voice dark style={styles.label} />
      </View>

      <View style={styles.middle}>
        <Stage indicator={indicator} cue={cue} underSubtitles={subtitled} onInterrupt={call.interruptCallSpeech} />
        {subtitled && <Subtitles captions={chat.captions} cue={cue} hearing={indicator === 'hearing'} />}
      </View>
      <Ordered chat={chat} />

      <View style={styles.buttons}>
        <CallButton
          icon={muted ? 'microphone-off' : 'microphone'}
          label={muted ? '取消静音' : '静音'}
          look={muted ? LIT : PLAIN}
          onPress={call.toggleMute}
        />
        <CallButton icon="close" label="挂断" look={RED} onPress={call.hangup} />
      </View>

      {!ringing && (
        <View style={[styles.corner, { top: paddingTop - 4 }]}>
          <CaptionsToggle on={captionsOn} onPress={call.toggleCaptions} />
          <UserBadge indicator={indicator} />
        </View>
      )}
    </View>
  )
}

/** The only view that is drawn again each second. */
const RunningTime = ({ call }: { call: Call }) =>
  `AI 视频点餐 · ${runningTime(useStore(call, (state) => state.callSeconds))}`

const PLAIN = { ground: 'rgba(255,255,255,0.14)', ink: dark.white }
const LIT = { ground: dark.white, ink: dark.darkBg }
const RED = { ground: '#D9483B', ink: dark.white }

interface ButtonProps {
  icon: IconName
  label: string
  look: { ground: string; ink: string }
  onPress(): void
}

const CallButton = ({ icon, label, look, onPress }: ButtonProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={label}
    onPress={onPress}
    style={({ pressed }) => [styles.button, pressed && chatStyles.pressed]}
  >
    <View style={[styles.disc, { backgroundColor: look.ground }]}>
      <Icon name={icon} size={30} color={look.ink} />
    </View>
    <Text style={styles.caption}>{label}</Text>
  </Pressable>
)

function CaptionsToggle({ on, onPress }: { on: boolean; onPress(): void }) {
  const { ground, ink: color } = on ? LIT : PLAIN
  return (
    <Pressable
      accessibilityRole="switch"
      accessibilityLabel="字幕"
      aria-checked={on}
      onPress={onPress}
      style={({ pressed }) => [styles.toggle, { backgroundColor: ground }, pressed && chatStyles.pressed]}
    >
      <Text style={[styles.glyph, { color }]}>字</Text>
      <Text style={[styles.small, { color }]}>字幕</Text>
    </Pressable>
  )
}

const CENTRED = { alignItems: 'center', justifyContent: 'center' } as const

const styles = StyleSheet.create({
  ground: { flex: 1, gap: 12, paddingHorizontal: 14, backgroundColor: dark.darkBg },
  top: { alignItems: 'center', gap: 4 },
  name: { color: dark.white, fontSize: 18, lineHeight: 24, fontWeight: '700' },
  time: { color: dark.muted, fontSize: 13, lineHeight: 18, fontVariant: ['tabular-nums'] },
  label: { alignSelf: 'center' },
  middle: { flex: 1 },
  corner: { position: 'absolute', right: 14, alignItems: 'flex-end', gap: 44, pointerEvents: 'box-none' },
  toggle: { ...CENTRED, width: 48, height: 48, borderRadius: 24 },
  glyph: { fontSize: 17, lineHeight: 21, fontWeight: '700' },
  small: { fontSize: 10, lineHeight: 13 },
  buttons: { flexDirection: 'row', justifyContent: 'space-evenly', paddingTop: 8 },
  button: { alignItems: 'center', gap: 8, width: 88 },
  disc: { ...CENTRED, width: 68, height: 68, borderRadius: 34 },
  caption: { color: dark.white, fontSize: 13 },
})
