import { useRef } from 'react'
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { NO_RING } from '@/components/basic/DimmedCard'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { Paper } from '@/components/writing/LetterPaper'
import { WritingButton } from '@/components/writing/WritingButton'
import { PAPER, READING_TEXT } from '@/constants/reading'
import { listOf, textOf } from '@/lib/shape'
import { useStore } from '@/lib/store'
import { ModalWindow } from '@/platform/views/ModalWindow'
import type { Preview } from '../editor/editor'
import { isPublished } from '../editor/rules'
import { BROWN, type EditorProps, editorStyles, PLACEHOLDER, TITLE_LENGTH, useHand } from './editorStyles'

const HEADS = new Map<unknown, string>([
  ['ok', '豆卷整理好了，没动你的意思。'],
  ['fixed', '豆卷整理好了，顺手改了几处：'],
  ['rejected', '这篇豆卷没法帮你发。'],
])
const REFUSAL =
  '平台只发个人心里话、故事和随笔。这篇的内容豆卷改了也不成文，所以不能发。原话还在草稿里，你可以换个说法再试。'
const PUBLISH = { book: '整本发', chapter: '连载这一章', letter: '就这样发' }

interface Props extends EditorProps {
  preview: Preview
}

/** What the polish made of the draft, before it is published. It waits while another screen covers the editor. */
export function PreviewPage({ editor }: EditorProps) {
  const preview = useStore(editor, (state) => state.preview)
  const visible = useScreenShown() && preview !== null
  // It keeps its content while it slides away.
  const last = useRef(preview)
  last.current = preview ?? last.current
  return (
    <ModalWindow
      statusBarTranslucent
      animationType="slide"
      aria-label="整理好的稿子"
      visible={visible}
      onRequestClose={() => void editor.publishing.backToEdit()}
    >
      {last.current && <Page editor={editor} preview={last.current} />}
    </ModalWindow>
  )
}

function Page({ editor, preview }: Props) {
  const { backToEdit, giveUp, publish } = editor.publishing
  const insets = useSafeAreaInsets()
  const busy = useStore(editor, (state) => state.busy)
  const { draft, scope, givingUp } = preview
  const waits = busy !== '' || givingUp
  const head = draft.review ? HEADS.get(draft.review.status) : scope === 'book' && '豆卷把整本整理好了。'
  const reasons = [...new Set(listOf(draft.review?.reasons).map(textOf))]
  const refused = draft.review?.status === 'rejected'

  return (
    <KeyboardSafeView safeBottom style={[styles.page, { paddingTop: insets.top }]}>
      <ScrollView
        // A browser moves the focus into the page: not to the title, which would raise the keyboard.
        tabIndex={-1}
        style={NO_RING}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.content}
      >
        <View style={styles.head}>
          {head ? (
            <Text accessibilityRole="header" style={styles.heading}>
              {head}
            </Text>
          ) : null}
          {reasons.map((reason) => (
            <Text key={reason} style={styles.reason}>{`· ${reason}`}</Text>
          ))}
        </View>
        {refused ? (
          <>
            <Text style={styles.refusal}>{REFUSAL}</Text>
            <WritingButton label="知道了" gold disabled={waits} spinning={givingUp} onPress={() => void giveUp()} />
          </>
        ) : scope === 'book' ? (
          <WholeBook editor={editor} preview={preview} />
        ) : (
          // A photo may still come in while someone types here.
          <Piece editor={editor} preview={preview} editable={!givingUp && busy !== 'publish'} />
        )}
      </ScrollView>
      {!refused && (
        <View style={styles.bar}>
          <WritingButton label="回去接着改" disabled={waits} onPress={() => void backToEdit()} />
          <WritingButton label="不发了" disabled={waits} onPress={() => void giveUp()} />
          <WritingButton
            label={PUBLISH[scope ?? 'letter']}
            gold
            disabled={waits}
            spinning={busy === 'publish'}
            onPress={() => void publish()}
            style={styles.wide}
          />
        </View>
      )}
    </KeyboardSafeView>
  )
}

/** A letter or one chapter, whose words can still be changed. */
function Piece({ editor, preview: { draft, title, body }, editable }: Props & { editable: boolean }) {
  const fontFamily = useHand()
  const book = useStore(editor, (state) => state.title) || '无题'
  const clipping = useStore(editor, ({ busy }) => busy === 'photo')
  const photos = clipping ? ' · 豆卷在看照片…' : draft.photos?.length ? ` · 夹了 ${draft.photos.length} 张照片` : ''
  return (
    <Paper style={editorStyles.paper}>
      {draft.kind === 'book' && (
        <Text style={styles.tag}>{`《${book}》· 连载第 ${draft.current_chapter ?? 1} 章`}</Text>
      )}
      <TextInput
        accessibilityLabel="整理后的标题"
        value={title}
        onChangeText={(text) => editor.publishing.editPreview({ title: text })}
        placeholder="标题"
        placeholderTextColor={PLACEHOLDER}
        maxLength={TITLE_LENGTH}
        editable={editable}
        style={[editorStyles.titleField, { fontFamily }]}
      />
      <Text style={styles.tag}>{`经 AI 整理 · 点字可以直接改 · 发布后会标注${photos}`}</Text>
      <TextInput
        accessibilityLabel="整理后的正文"
        value={body}
        onChangeText={(text) => editor.publishing.editPreview({ body: text })}
        editable={editable}
        multiline
        scrollEnabled={false}
        style={[editorStyles.bodyField, { fontFamily }]}
      />
    </Paper>
  )
}

function WholeBook({ editor, preview: { draft } }: Props) {
  const fontFamily = useHand()
  const book = useStore(editor, (state) => state.title) || '无题'
  const chapters = draft.chapters?.filter((chapter) => chapter.polished && !isPublished(chapter)) ?? []
  return (
    <Paper style={editorStyles.paper}>
      <Text style={[styles.book, { fontFamily }]}>{`《${book}》`}</Text>
      <Text style={styles.tag}>{`整本发 · ${chapters.length} 章 · 经 AI 整理 · 发布后会标注`}</Text>
      {chapters.map(({ idx, title = '', polished, review }) => (
        <View key={idx} style={styles.chapter}>
          <Text accessibilityRole="header" style={styles.heading}>{`第 ${idx} 章　${polished?.title || title}`}</Text>
          {review?.status === 'fixed' && <Text style={styles.reason}>· 这章豆卷改了几处</Text>}
          <Text selectable style={[styles.text, { fontFamily }]}>
            {textOf(polished?.body)}
          </Text>
        </View>
      ))}
    </Paper>
  )
}

const styles = StyleSheet.create({
  page: { backgroundColor: PAPER.bgSoft },
  content: { gap: 14, padding: 16, paddingTop: 20 },
  head: { gap: 4, paddingHorizontal: 4 },
  heading: { color: PAPER.ink, fontSize: 17, lineHeight: 25, fontWeight: '700' },
  reason: { color: BROWN, fontSize: 14, lineHeight: 21 },
  refusal: { marginBottom: 8, paddingHorizontal: 4, color: PAPER.ink, fontSize: 16, lineHeight: 27 },
  tag: { marginTop: 8, color: PAPER.inkSoft, fontSize: 12, lineHeight: 18 },
  book: { marginTop: 6, color: PAPER.ink, fontSize: 24, lineHeight: 34 },
  chapter: { gap: 4, marginTop: 22 },
  text: { color: PAPER.ink, fontSize: READING_TEXT.fontSize, lineHeight: READING_TEXT.lineHeight },
  bar: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: 8,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderTopWidth: 1,
    borderTopColor: PAPER.line,
  },
  wide: { flexGrow: 1 },
})
