import { StyleSheet, Text, View } from 'react-native'
import { Icon } from '@/components/basic/Icon'
import { WritingButton } from '@/components/writing/WritingButton'
import { colors, dark } from '@/constants/theme'
import { twoDigits } from '@/lib/clock'
import { useStore } from '@/lib/store'
import { keyboards } from '@/platform/keyboards'
import { isBlank, type Mode, mayTalk } from '../editor/editor'
import { type EditorProps, editorStyles } from './editorStyles'

const BARS = [0.35, 0.6, 1, 0.6, 0.35].map((weight, place) => ({ weight, place }))

/** The chosen mode's control, and the way on. */
export function BottomBar({ editor, onChoose }: EditorProps & { onChoose: (mode: Mode) => void }) {
  const mode = useStore(editor, (state) => state.mode)
  const busy = useStore(editor, (state) => state.busy)
  const empty = useStore(editor, ({ kind, body }) => kind === 'letter' && isBlank(body))
  return (
    <View style={styles.bar}>
      {mode === 'talk' && <TalkButton editor={editor} />}
      {mode === 'type' && (
        <WritingButton label="继续说" icon="microphone" disabled={busy !== ''} onPress={() => onChoose('talk')} />
      )}
      {mode === 'upload' && (
        <WritingButton
          label={busy === 'import' ? '豆卷在读文件…' : '选一个文件（txt / md / docx）'}
          icon="file-upload-outline"
          disabled={busy !== ''}
          onPress={() => void editor.pickFile()}
          style={styles.pick}
          labelStyle={styles.long}
        />
      )}
      <WritingButton
        label="整理并发布"
        gold
        disabled={busy !== ''}
        dimmed={empty}
        spinning={busy === 'polish'}
        onPress={() => {
          keyboards.dismiss()
          void editor.publishing.polish()
        }}
        style={mode === 'type' ? styles.wide : styles.polish}
      />
    </View>
  )
}

/** The finger may slide off it: only lifting it ends the touch. */
function TalkButton({ editor }: EditorProps) {
  const { dictation } = editor
  const { recMode, seconds, level } = useStore(dictation)
  const off = !useStore(editor, mayTalk)
  const clock = `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`
  const howToEnd = recMode === 'hold' ? '松开 · 这段就记下了' : '再点一下 · 说完了'
  return (
    <View
      accessible
      accessibilityRole="button"
      aria-disabled={off}
      onStartShouldSetResponderCapture={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={() => void dictation.pressIn()}
      onResponderRelease={() => void dictation.pressOut()}
      onResponderTerminate={() => void dictation.pressOut()}
      style={[
        editorStyles.button,
        editorStyles.outlined,
        styles.talk,
        recMode !== 'idle' && styles.recording,
        off && editorStyles.faded,
      ]}
    >
      {recMode === 'idle' ? (
        <>
          <Icon name="microphone" size={20} color={colors.white} style={styles.untouched} />
          <Text style={[editorStyles.buttonText, styles.untouched]}>按住说 · 轻点连着说</Text>
        </>
      ) : (
        <>
          <View style={styles.meter}>
            {BARS.map(({ weight, place }) => (
              <View
                key={place}
                style={[styles.meterBar, { height: Math.round(6 + 18 * Math.max(0.15, level * weight)) }]}
              />
            ))}
          </View>
          <Text style={[styles.clock, styles.untouched]}>{`${clock} · ${howToEnd}`}</Text>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    gap: 8,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.line,
    backgroundColor: colors.panel,
  },
  wide: { flex: 1 },
  pick: { flex: 1, paddingHorizontal: 8 },
  long: { fontSize: 13 },
  polish: { minWidth: 102 },
  talk: { flex: 1, paddingHorizontal: 8, cursor: 'pointer', userSelect: 'none' },
  recording: { borderColor: dark.darkGreen, backgroundColor: dark.darkGreen },
  // A browser ends no touch that began on something which is gone by then.
  untouched: { pointerEvents: 'none', userSelect: 'none' },
  meter: { flexDirection: 'row', alignItems: 'center', gap: 2, pointerEvents: 'none' },
  meterBar: { width: 3, borderRadius: 2, backgroundColor: colors.gold },
  clock: { flexShrink: 1, color: '#FFFFFF', fontSize: 14, fontWeight: '700', fontVariant: ['tabular-nums'] },
})
