import { StyleSheet, Text, View } from 'react-native'
import { petText } from '@/companion/mascot/activity'
import { useKeyboardUp } from '@/components/basic/useKeyboardUp'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { PAPER } from '@/constants/reading'
import { radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import type { EditorState } from '../editor/editor'
import type { EditorProps } from './editorStyles'

const doingOf = ({ busy, pendingAudio }: EditorState) =>
  busy === 'polish' ? 'writing' : pendingAudio.length ? 'thinking' : 'idle'

export function MascotCorner({ editor }: EditorProps) {
  const recording = useStore(editor.dictation, (state) => state.recMode !== 'idle')
  const level = useStore(editor.dictation, (state) => state.level)
  const doing = useStore(editor, doingOf)
  // Just above a keyboard is the line that is being typed.
  if (useKeyboardUp()) return null
  return (
    <View style={styles.corner}>
      <DoujuanLive
        size={92}
        shadow={false}
        level={level}
        state={recording ? 'listening' : doing}
        bubble={recording ? petText('嗯嗯，主人说，我听着呢') : ''}
      />
    </View>
  )
}

export function WritingVeil({ editor }: EditorProps) {
  if (!useStore(editor, (state) => state.busy === 'polish')) return null
  return (
    <View style={styles.veil}>
      <View accessibilityLiveRegion="polite" style={styles.card}>
        <DoujuanLive size={150} state="writing" shadow={false} />
        <Text style={styles.doing}>豆卷在奋笔疾书…</Text>
        <Text style={styles.promise}>{petText('把主人说的理成一篇，意思一个字不改')}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  corner: { position: 'absolute', right: 10, bottom: 6, pointerEvents: 'none' },
  veil: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 24,
    backgroundColor: 'rgba(243,233,210,0.78)',
    pointerEvents: 'none',
  },
  card: {
    alignItems: 'center',
    gap: 8,
    padding: 24,
    borderRadius: radii.xl,
    backgroundColor: PAPER.bgSoft,
    boxShadow: '0 6px 24px rgba(60,40,10,0.18)',
  },
  doing: { marginTop: 6, color: PAPER.ink, fontSize: 18, fontWeight: '700' },
  promise: { color: PAPER.inkSoft, fontSize: 13, textAlign: 'center' },
})
