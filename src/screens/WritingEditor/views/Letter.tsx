import type { RefObject } from 'react'
import { StyleSheet, Text, TextInput, useWindowDimensions } from 'react-native'
import { Icon } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { Paper } from '@/components/writing/LetterPaper'
import { LetterPhoto } from '@/components/writing/TapedPhoto'
import { PAPER } from '@/constants/reading'
import { radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { isFrozen, isLocked, MAX_PHOTOS } from '../editor/editor'
import { BROWN, type EditorProps, editorStyles, PLACEHOLDER, TITLE_LENGTH, useHand } from './editorStyles'
import { useTypedBody } from './useTypedBody'

const PLACEHOLDERS = {
  letter: {
    title: '标题（不写也行，豆卷会起）',
    body: '按住下面的按钮说，或者直接打字。\n每天说一点，攒着，攒够了让豆卷整理成一篇。',
  },
  book: {
    title: '书名（这本书叫什么）',
    body: '这一章，按住下面的按钮说，或者直接打字。\n每天说一点，接在这一章后面；想另起一章点上面。',
  },
}

const ON_ITS_WAY = '这篇还在路上，网络通了就到。\n想先写别的，点「新的一篇」。'

/** The paper with all that is on it. */
export function Letter({ editor, bodyField }: EditorProps & { bodyField: RefObject<TextInput | null> }) {
  const fontFamily = useHand()
  const kind = useStore(editor, (state) => state.kind)
  const title = useStore(editor, (state) => state.title)
  const frozen = useStore(editor, isFrozen)
  const locked = useStore(editor, isLocked)
  const opening = useStore(editor, ({ busy }) => busy === 'open')
  return (
    <Paper style={editorStyles.paper}>
      <TextInput
        accessibilityLabel={kind === 'book' ? '书名' : '标题'}
        value={title}
        onChangeText={(text) => editor.write({ title: text })}
        onBlur={editor.leaveField}
        placeholder={PLACEHOLDERS[kind].title}
        placeholderTextColor={PLACEHOLDER}
        maxLength={TITLE_LENGTH}
        editable={!frozen}
        style={[editorStyles.titleField, { fontFamily }]}
      />
      {locked && <Text style={styles.locked}>这一章已经连载发出去了，改不了。另起一章接着写吧。</Text>}
      <BodyField
        editor={editor}
        field={bodyField}
        placeholder={opening ? ON_ITS_WAY : PLACEHOLDERS[kind].body}
        editable={!frozen && !locked}
        fontFamily={fontFamily}
      />
      <Photos editor={editor} fontFamily={fontFamily} />
    </Paper>
  )
}

interface BodyProps extends EditorProps {
  field: RefObject<TextInput | null>
  placeholder: string
  editable: boolean
  fontFamily?: string
}

function BodyField({ editor, field, placeholder, editable, fontFamily }: BodyProps) {
  return (
    <TextInput
      {...useTypedBody(editor, field)}
      ref={field}
      accessibilityLabel="正文"
      onFocus={editor.focusBody}
      onBlur={editor.leaveField}
      placeholder={placeholder}
      placeholderTextColor={PLACEHOLDER}
      editable={editable}
      multiline
      scrollEnabled={false}
      style={[editorStyles.bodyField, { fontFamily }]}
    />
  )
}

function Photos({ editor, fontFamily }: EditorProps & { fontFamily?: string }) {
  const photos = useStore(editor, (state) => state.photos)
  const busy = useStore(editor, (state) => state.busy)
  const frozen = useStore(editor, isFrozen)
  const width = Math.min(300, Math.round((useWindowDimensions().width - 76) * 0.78))
  const invitation = photos.length ? `再夹一张（最多 ${MAX_PHOTOS} 张）` : '夹一张照片（不夹也行）'
  return (
    <>
      {photos.map((photo) => (
        <LetterPhoto
          key={photo.id}
          photo={photo}
          width={width}
          fontFamily={fontFamily}
          editable
          frozen={frozen}
          onType={(caption) => editor.photos.typeCaption(photo.id, caption)}
          onCaption={() => void editor.photos.finishCaption()}
          onRemove={() => void editor.photos.removePhoto(photo.id)}
        />
      ))}
      {photos.length < MAX_PHOTOS && (
        <Pressable
          accessibilityRole="button"
          disabled={busy !== ''}
          onPress={() => void editor.photos.pickPhoto()}
          style={({ pressed }) => [styles.slot, (pressed || (busy !== '' && busy !== 'photo')) && editorStyles.faded]}
        >
          <Icon name="paperclip" size={18} color={PAPER.inkSoft} />
          <Text style={styles.slotText}>{busy === 'photo' ? '豆卷在看照片…' : invitation}</Text>
        </Pressable>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  locked: { marginTop: 10, color: BROWN, fontSize: 13, lineHeight: 19 },
  slot: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 48,
    marginTop: 8,
    borderRadius: radii.md,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: PLACEHOLDER,
  },
  slotText: { flexShrink: 1, color: PAPER.inkSoft, fontSize: 14 },
})
