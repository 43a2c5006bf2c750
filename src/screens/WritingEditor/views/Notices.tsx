import { type RefObject, useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, Text, type TextInput, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { OUTBOX_TEXT } from '@/services/writing/outbox/outbox'
import { isBlank, isOccupied, mayStartNew, statusLine, truthful } from '../editor/editor'
import { BROWN, type EditorProps, editorStyles } from './editorStyles'

/** The mascot stands over the page's lower right corner. */
const BESIDE_MASCOT = 92

export function MetaRow({ editor }: EditorProps) {
  const occupied = useStore(editor, isOccupied)
  const startable = useStore(editor, mayStartNew)
  return (
    <View style={styles.meta}>
      <Status editor={editor} />
      <View style={styles.links}>
        <Link label="新的一篇" disabled={!startable} onPress={editor.askNew} />
        <Link label="删掉" danger disabled={occupied} onPress={editor.removeDraft} />
      </View>
    </View>
  )
}

function Status({ editor }: EditorProps) {
  const { plain, strong } = statusLine(useStore(editor))
  return (
    <Text style={styles.status}>
      {plain}
      <Text style={styles.strong}>{strong}</Text>
    </Text>
  )
}

export function Notices({ editor }: EditorProps) {
  const mayBeBook = useStore(editor, ({ kind, draft, body }) => kind === 'letter' && draft !== null && !isBlank(body))
  const busy = useStore(editor, (state) => state.busy !== '')
  const waiting = useStore(editor, ({ outboxView, pendingAudio }) => (outboxView.needConsent ? 0 : pendingAudio.length))
  const info = useStore(editor, (state) => truthful(state.info, state))
  const hint = useStore(editor, (state) => truthful(state.hint, state))
  return (
    <View accessibilityLiveRegion="polite" style={styles.notices}>
      {mayBeBook && (
        <Link label="这篇想写成一本书？分章接着写 ›" disabled={busy} onPress={editor.chapters.turnIntoBook} />
      )}
      {waiting > 0 && (
        <View style={styles.waiting}>
          <ActivityIndicator size="small" color={BROWN} />
          <Text style={[styles.line, styles.beside]}>
            {`  正在转文字…${waiting > 1 ? `（${waiting} 段）` : ''}　转好了自动接在后面，你可以接着说`}
          </Text>
        </View>
      )}
      {info !== '' && <Text style={styles.line}>{info}</Text>}
      {hint !== '' && (
        <Text accessibilityRole="alert" style={[styles.line, styles.danger]}>
          {hint}
        </Text>
      )}
    </View>
  )
}

/** Long enough to look up from the keyboard and read a line. */
const READ_MS = 8000

/**
 * Lines that the writer has to see above the keyboard: in a long letter, what stands under the paper is far below. The
 * page does not scroll there while someone types.
 */
export function Urgent({ editor, bodyField }: EditorProps & { bodyField: RefObject<TextInput | null> }) {
  const { unstored, status } = useStore(editor, (state) => state.outboxView)
  const hint = useStore(editor, (state) => truthful(state.hint, state))
  const [warned, setWarned] = useState(false)
  const [told, setTold] = useState('')

  useEffect(() => {
    // Each new try to send hides the failure of the last one for a moment, and the page would jump.
    setWarned((was) => unstored && (was || status === 'offline'))
  }, [unstored, status])

  useEffect(() => {
    setTold(bodyField.current?.isFocused() ? hint : '')
    const timer = setTimeout(setTold, READ_MS, '')
    return () => clearTimeout(timer)
  }, [hint, bodyField])

  const line = warned ? OUTBOX_TEXT.unstored : told
  return line !== '' && <Text style={[styles.line, styles.danger, styles.urgent]}>{line}</Text>
}

interface LinkProps {
  label: string
  danger?: boolean
  disabled: boolean
  onPress: () => Promise<void>
}

function Link({ label, danger, disabled, onPress }: LinkProps) {
  return (
    <Pressable
      accessibilityRole="button"
      disabled={disabled}
      hitSlop={6}
      onPress={() => void onPress()}
      style={({ pressed }) => [styles.link, (pressed || disabled) && editorStyles.faded]}
    >
      <Text style={[styles.linkText, danger && styles.danger]}>{label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  meta: { flexDirection: 'row', alignItems: 'center', gap: 10, marginRight: BESIDE_MASCOT - 16 },
  status: { flex: 1, color: colors.muted, fontSize: 12, lineHeight: 18 },
  strong: { color: BROWN, fontWeight: '700' },
  links: { flexDirection: 'row', gap: 14 },
  link: { alignSelf: 'flex-start', justifyContent: 'center', minWidth: 36, minHeight: 32 },
  linkText: { color: BROWN, fontSize: 14, fontWeight: '600' },
  notices: { gap: 6, minHeight: 44, marginTop: -8, marginRight: BESIDE_MASCOT - 16 },
  waiting: { flexDirection: 'row', alignItems: 'flex-start' },
  beside: { flex: 1 },
  line: { color: BROWN, fontSize: 14, lineHeight: 20 },
  danger: { color: colors.danger },
  urgent: { paddingHorizontal: 16, paddingVertical: 6, backgroundColor: colors.panel },
})
