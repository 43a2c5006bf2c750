import { type RefObject, useLayoutEffect, useRef } from 'react'
import type { TextInput, TextInputChangeEvent, TextInputSelectionChangeEvent } from 'react-native'
import { useStore } from '@/lib/store'
import { putCaret } from '@/platform/views/putCaret'
import type { Editor } from '../editor/editor'
import { caretIn, withTyped } from '../editor/typedMeanwhile'

/** Longer than a phone takes to show a text, and shorter than a person takes to select and replace one. */
const SHOWN_MS = 500

/** The body's text for its field, into which someone may be typing while a dictated passage arrives. */
export function useTypedBody(editor: Editor, field: RefObject<TextInput | null>) {
  const body = useStore(editor, (state) => state.body)
  /** What the field is known to show. */
  const shown = useRef({ text: body, caret: 0 })

  useLayoutEffect(() => {
    const { text, caret } = shown.current
    if (body === text) return
    const now = { text: body, caret: caretIn(body, text, caret) }
    const settle = () => {
      shown.current = now
    }
    if (!field.current?.isFocused()) return settle()
    // The phone would leave it behind the new passage, in the middle of whose words the writer then types on.
    putCaret(field.current, now.caret)
    const timer = setTimeout(settle, SHOWN_MS)
    return () => clearTimeout(timer)
  }, [body, field])

  return {
    value: body,

    onChange({ nativeEvent }: TextInputChangeEvent) {
      // Both phones send the selection too, though the types don't know it.
      const { text, selection } = nativeEvent as typeof nativeEvent & { selection?: { end: number } }
      const before = shown.current
      shown.current = { text, caret: selection?.end ?? before.caret }
      editor.write({ body: withTyped(editor.getSnapshot().body, before.text, text) })
    },

    onSelectionChange({ nativeEvent }: TextInputSelectionChangeEvent) {
      if (shown.current.text === editor.getSnapshot().body) shown.current.caret = nativeEvent.selection.end
    },
  }
}
