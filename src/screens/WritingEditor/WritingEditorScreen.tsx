import { useEffect, useRef } from 'react'
import { ScrollView, StyleSheet, type TextInput, View } from 'react-native'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { useFieldInSight } from '@/components/basic/useFieldInSight'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useTimers } from '@/lib/useTimers'
import { keyboards } from '@/platform/keyboards'
import { useAuth } from '@/services/account/auth'
import type { Editor, Mode } from './editor/editor'
import { useEditor } from './useEditor'
import { BottomBar } from './views/BottomBar'
import { ChapterBar, ChapterDrawer } from './views/Chapters'
import { LanguageRow, ModeChips } from './views/Chips'
import { Letter } from './views/Letter'
import { MascotCorner, WritingVeil } from './views/Mascot'
import { MetaRow, Notices, Urgent } from './views/Notices'
import { PreviewPage } from './views/PreviewPage'
import { SignInGate } from './views/SignInGate'

/** Time for a change to be drawn. */
const DRAWN_MS = 50

export function WritingEditorScreen() {
  const editor = useEditor()
  const guestWords = useStore(editor, editor.guestWords)
  const signedIn = useAuth((state) => state.user !== null)
  return signedIn ? <Desk editor={editor} /> : <SignInGate seed={guestWords} />
}

/** Follows nothing itself: each view below draws again for its own part, so a keystroke costs one field. */
function Desk({ editor }: { editor: Editor }) {
  const page = useRef<ScrollView>(null)
  const fieldInSight = useFieldInSight(page)
  const bodyField = useRef<TextInput>(null)
  const timers = useTimers()

  const choose = (mode: Mode) => {
    editor.setMode(mode)
    if (mode === 'type') timers.after(DRAWN_MS, () => keyboards.typeIn(bodyField.current))
    else bodyField.current?.blur()
    if (mode === 'upload') void editor.pickFile()
  }

  // New words and notices come at the end, which in a long letter is far below the screen.
  useEffect(() => {
    let before = editor.getSnapshot()
    return editor.subscribe(() => {
      const now = editor.getSnapshot()
      const told = now.hint !== before.hint && now.hint !== ''
      const informed = now.info !== before.info && now.info !== '' && now.body !== ''
      const dictated = now.pendingAudio.length !== before.pendingAudio.length
      before = now
      if (!(told || informed || dictated) || bodyField.current?.isFocused()) return
      timers.after(DRAWN_MS, () => page.current?.scrollToEnd())
    })
  }, [editor, timers])

  return (
    <KeyboardSafeView safeBottom style={styles.screen}>
      <View style={styles.page}>
        <ScrollView
          ref={page}
          {...fieldInSight}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={styles.content}
        >
          <ModeChips editor={editor} onChoose={choose} />
          <LanguageRow editor={editor} />
          <ChapterBar editor={editor} />
          <Letter editor={editor} bodyField={bodyField} />
          <MetaRow editor={editor} />
          <Notices editor={editor} />
        </ScrollView>
        <MascotCorner editor={editor} />
      </View>
      <Urgent editor={editor} bodyField={bodyField} />
      <BottomBar editor={editor} onChoose={choose} />
      <WritingVeil editor={editor} />
      <ChapterDrawer editor={editor} />
      <PreviewPage editor={editor} />
    </KeyboardSafeView>
  )
}

const styles = StyleSheet.create({
  screen: { backgroundColor: colors.panel },
  page: { flex: 1, backgroundColor: colors.darkBg },
  content: { gap: 10, padding: 16, paddingTop: 12 },
})
