import { type RefObject, useLayoutEffect, useRef } from 'react'
import type { TextInput, TextInputChangeEvent, TextInputSelectionChangeEvent } from 'react-native'
import { useStore } from '@/lib/store'
import { caretAfter, putCaret } from '@/platform/views/caret'
import type { Editor } from '../editor/editor'
import { caretIn, withTyped } from '../editor/typedMeanwhile'

/** Longer than a phone takes to show a text, and shorter than a person takes to select and replace one. */
const SHOWN_MS = 500

/** The body's text for its field, into which someone may be typing while a dictated passage arrives. */
export function useTypedBody(editor: Editor, field: RefObject<TextInput | null>) {
  const body = useStore(editor, (state) => state.body)
  /** What the field is known to have shown last, and the texts that were set since. */
  const shown = useRef({ text: body, caret: body.length, since: [] as string[] })

  useLayoutEffect(() => {
    const { text, caret, since } = shown.current
    if (body === text) return
    const settle = (at: number) => {
      shown.current = { text: body, caret: at, since: [] }
    }
    // The caret then keeps its distance from the end, and an iPhone does not tell of it, not even when it is tapped.
    if (!field.current?.isFocused()) return settle(Math.max(0, body.length - text.length + caret))
    const at = caretIn(body, text, caret)
    // The phone would leave it behind the new passage, in the middle of whose words the writer then types on.
    putCaret(field.current, at)
    since.push(body)
    const timer = setTimeout(settle, SHOWN_MS, at)
    return () => clearTimeout(timer)
  }, [body, field])

  return {
    value: body,

    onChange(event: TextInputChangeEvent) {
      const { text } = event.nativeEvent
      const before = shown.current
      shown.current = { text, caret: caretAfter(event), since: [] }
      editor.write({ body: withTyped(editor.getSnapshot().body, [before.text, ...before.since], text) })
    },

    onSelectionChange({ nativeEvent }: TextInputSelectionChangeEvent) {
      if (shown.current.text === editor.getSnapshot().body) shown.current.caret = nativeEvent.selection.end
    },
  }
}
