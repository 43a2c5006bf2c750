import { useRef, useState } from 'react'
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native'
import type { Chapter } from '@/api/drafts'
import { BottomSheet } from '@/components/basic/BottomSheet'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { useFieldInSight } from '@/components/basic/useFieldInSight'
import { WritingButton } from '@/components/writing/WritingButton'
import { PAPER } from '@/constants/reading'
import { colors, radii } from '@/constants/theme'
import { createStore, useStore } from '@/lib/store'
import { chapterLine, chapterName, chaptersIn, type Editor, isPublished } from '../editor/editor'
import { BROWN, type EditorProps, editorStyles } from './editorStyles'

const NAME_LENGTH = 40

export function ChapterBar({ editor }: EditorProps) {
  const isBook = useStore(editor, (state) => state.kind === 'book')
  const line = useStore(editor, chapterLine)
  const count = useStore(editor, (state) => Math.max(1, chaptersIn(state).length))
  const busy = useStore(editor, (state) => state.busy !== '')
  if (!isBook) return null
  return (
    <View style={styles.bar}>
      <Pressable
        accessibilityRole="button"
        disabled={busy}
        onPress={() => editor.chapters.showDrawer(true)}
        style={({ pressed }) => [
          editorStyles.button,
          editorStyles.outlined,
          styles.low,
          styles.wide,
          (pressed || busy) && editorStyles.faded,
        ]}
      >
        <Icon name="book-open-variant" size={18} color={BROWN} />
        <Text numberOfLines={1} style={[styles.name, styles.wide]}>
          {line}
        </Text>
        <Text style={styles.detail}>{`共 ${count} 章`}</Text>
        <Icon name="chevron-down" size={16} color={colors.muted} />
      </Pressable>
      <WritingButton
        label="另起一章"
        icon="plus"
        disabled={busy}
        onPress={() => void editor.chapters.add()}
        style={styles.low}
      />
    </View>
  )
}

/** The chapter that is being given a name, and what has been typed. */
interface Naming {
  chapter: Chapter
  name: string
}

/** A phone leaves the cursor in a field while a button is pressed, so the naming is the whole drawer's matter. */
function useNaming({ chapters }: Editor) {
  const [store] = useState(() => createStore<Naming | null>(null))
  return {
    now: useStore(store),
    set: store.set,
    /** May come twice: submitting also leaves the field. */
    finish() {
      const naming = store.getSnapshot()
      store.set(null)
      if (naming) void chapters.rename(naming.chapter, naming.name)
    },
  }
}

interface DrawerProps extends EditorProps {
  naming: ReturnType<typeof useNaming>
}

export function ChapterDrawer({ editor }: EditorProps) {
  const open = useStore(editor, (state) => state.drawerOpen)
  const naming = useNaming(editor)
  const close = () => {
    naming.finish()
    editor.chapters.showDrawer(false)
  }
  return (
    <BottomSheet visible={open} label="章节" onClose={close}>
      <Contents editor={editor} naming={naming} onClose={close} />
    </BottomSheet>
  )
}

function Contents({ editor, naming, onClose }: DrawerProps & { onClose: () => void }) {
  const state = useStore(editor)
  const { title, busy, hint } = state
  const chapters = chaptersIn(state)
  const waits = busy !== '' || naming.now !== null
  const list = useRef<ScrollView>(null)
  const fieldInSight = useFieldInSight(list)
  return (
    <>
      <View style={styles.head}>
        <Text accessibilityRole="header" numberOfLines={2} style={styles.heading}>
          {`《${title || '这本书'}》· ${Math.max(1, chapters.length)} 章`}
        </Text>
        <Tool label="收起" icon="chevron-down" onPress={onClose} />
      </View>
      <ScrollView ref={list} {...fieldInSight} style={styles.list} keyboardShouldPersistTaps="handled">
        {chapters.map((chapter) => (
          <ChapterRow
            key={chapter.idx}
            editor={editor}
            chapter={chapter}
            current={chapter.idx === state.chapter}
            first={chapter === chapters[0]}
            last={chapter === chapters.at(-1)}
            naming={naming}
            waits={waits}
          />
        ))}
      </ScrollView>
      {/* This sheet covers the hint on the page, so it is shown here too. */}
      {hint !== '' && <Text style={styles.hint}>{hint}</Text>}
      <WritingButton
        label={busy === 'chapter' ? '…' : '另起一章'}
        gold
        disabled={waits}
        onPress={() => void editor.chapters.add()}
        style={styles.add}
      />
    </>
  )
}

interface RowProps extends DrawerProps {
  chapter: Chapter
  current: boolean
  first: boolean
  last: boolean
  waits: boolean
}

function ChapterRow({ editor: { chapters }, chapter, current, naming, first, last, waits }: RowProps) {
  const { idx, title = '', chars = 0 } = chapter
  const published = isPublished(chapter)
  const stage = published ? ' · 已连载' : chapter.polished ? ' · 整理好了' : ''
  const tool = (label: string, icon: IconName, act: () => unknown, off = false) => (
    <Tool label={`${label}第 ${idx} 章`} icon={icon} disabled={waits || off} onPress={act} />
  )
  return (
    <View style={[styles.row, current && styles.current]}>
      {naming.now?.chapter.idx === idx ? (
        <TextInput
          accessibilityLabel="这一章的名字"
          value={naming.now.name}
          onChangeText={(name) => naming.set({ chapter, name })}
          onSubmitEditing={naming.finish}
          onBlur={naming.finish}
          maxLength={NAME_LENGTH}
          returnKeyType="done"
          autoFocus
          selectTextOnFocus
          style={styles.nameField}
        />
      ) : (
        <Pressable
          accessibilityRole="button"
          disabled={waits}
          onPress={() => void chapters.open(idx)}
          style={styles.open}
        >
          <Text numberOfLines={1} style={styles.name}>{`第 ${idx} 章　${chapterName(title)}`}</Text>
          <Text style={styles.detail}>{`${chars} 字${stage}${current ? ' · 正在写' : ''}`}</Text>
        </Pressable>
      )}
      {!published && tool('改名：', 'pencil-outline', () => naming.set({ chapter, name: title }))}
      {tool('上移：', 'chevron-up', () => chapters.moveChapter(idx, -1), first)}
      {tool('下移：', 'chevron-down', () => chapters.moveChapter(idx, 1), last)}
      {!published && tool('删掉：', 'trash-can-outline', () => chapters.remove(chapter))}
    </View>
  )
}

function Tool(props: { label: string; icon: IconName; disabled?: boolean; onPress: () => unknown }) {
  const { label, icon, disabled = false, onPress } = props
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={disabled}
      onPress={() => void onPress()}
      style={({ pressed }) => [styles.tool, (pressed || disabled) && styles.greyed]}
    >
      <Icon name={icon} size={20} color={PAPER.inkSoft} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', gap: 8 },
  low: { minHeight: 44, gap: 4, paddingHorizontal: 10, borderRadius: radii.md },
  wide: { flex: 1 },
  name: { color: colors.white, fontSize: 15, fontWeight: '600' },
  detail: { color: colors.muted, fontSize: 12, lineHeight: 18 },
  head: { flexDirection: 'row', alignItems: 'center', marginBottom: 4 },
  heading: { flex: 1, color: colors.white, fontSize: 17, fontWeight: '700' },
  list: { flexGrow: 0, maxHeight: 420, marginHorizontal: -8 },
  row: { flexDirection: 'row', alignItems: 'center', minHeight: 60, paddingLeft: 12, borderRadius: radii.md },
  current: { backgroundColor: PAPER.bg },
  open: { flex: 1, alignSelf: 'stretch', justifyContent: 'center', gap: 2 },
  nameField: {
    flex: 1,
    minWidth: 0,
    height: 44,
    padding: 0,
    borderBottomWidth: 1,
    borderBottomColor: colors.goldDeep,
    color: colors.white,
    fontSize: 16,
  },
  tool: { alignItems: 'center', justifyContent: 'center', width: 36, height: 48 },
  greyed: { opacity: 0.3 },
  hint: { marginTop: 8, color: colors.danger, fontSize: 14, lineHeight: 20 },
  add: { marginTop: 12 },
})
