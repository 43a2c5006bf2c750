import { StyleSheet, Text, View } from 'react-native'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { LANG_OPTIONS } from '@/constants/reading'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { isFrozen, type Mode } from '../editor/editor'
import { BROWN, type EditorProps, editorStyles } from './editorStyles'

const MODES: { key: Mode; label: string; icon: IconName }[] = [
  { key: 'talk', label: '说给豆卷听', icon: 'microphone' },
  { key: 'type', label: '打字', icon: 'keyboard-outline' },
  { key: 'upload', label: '上传文件', icon: 'file-upload-outline' },
]

export function ModeChips({ editor, onChoose }: EditorProps & { onChoose: (mode: Mode) => void }) {
  const mode = useStore(editor, (state) => state.mode)
  const busy = useStore(editor, (state) => state.busy !== '')
  return (
    <View accessibilityRole="tablist" style={[styles.row, busy && editorStyles.faded]}>
      {MODES.map(({ key, label, icon }) => (
        <Pressable
          key={key}
          accessibilityRole="tab"
          aria-selected={key === mode}
          disabled={busy}
          onPress={() => onChoose(key)}
          style={[styles.mode, key === mode && styles.modeChosen]}
        >
          <Icon name={icon} size={18} color={key === mode ? BROWN : colors.muted} />
          <Text style={[styles.label, key === mode && styles.labelChosen]}>{label}</Text>
        </Pressable>
      ))}
    </View>
  )
}

export function LanguageRow({ editor }: EditorProps) {
  const lang = useStore(editor, (state) => state.lang)
  const count = useStore(editor, (state) => state.draftCount)
  const frozen = useStore(editor, isFrozen)
  return (
    <View style={styles.row}>
      {LANG_OPTIONS.map(({ key, label }) => (
        <Pressable
          key={key}
          accessibilityRole="radio"
          aria-checked={key === lang}
          disabled={frozen}
          hitSlop={6}
          onPress={() => editor.setLang(key)}
          style={[styles.language, key === lang && editorStyles.gold]}
        >
          <Text style={[styles.small, key === lang && styles.labelChosen]}>{label}</Text>
        </Pressable>
      ))}
      {count > 1 && <Text style={[styles.small, styles.count]}>{`${count} 篇草稿`}</Text>}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  mode: {
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    minHeight: 44,
    paddingHorizontal: 6,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.panelSoft,
  },
  modeChosen: { borderColor: colors.goldDeep, backgroundColor: colors.darkGreen },
  label: { color: colors.muted, fontSize: 14 },
  labelChosen: { color: colors.white, fontWeight: '700' },
  language: {
    justifyContent: 'center',
    minHeight: 32,
    paddingHorizontal: 14,
    borderRadius: 16,
    backgroundColor: colors.panelSoft,
  },
  small: { color: colors.muted, fontSize: 13 },
  count: { marginLeft: 'auto' },
})
