import { createElement, type Ref, useImperativeHandle, useState } from 'react'

/** What keys have changed while the app was too busy to hear of it; null while it hears at once. */
let unheard: (() => void)[] | null = null

/** The app hears of the next keys only when the returned function is called. The field itself has them at once. */
export function holdKeys() {
  const waiting: (() => void)[] = []
  unheard = waiting
  return () => {
    unheard = null
    for (const tell of waiting) tell()
  }
}

interface Selection {
  start: number
  end: number
}

interface Props {
  ref: Ref<object>
  text?: string
  onChange(event: { nativeEvent: { text: string; eventCount: number; selection: Selection } }): void
  onFocus(event: object): void
  onBlur(event: object): void
}

const states = () => require('react-native').TextInput.State

/**
 * The native half of `TextInput`. It counts its keys, and takes a text from the app only if that was set by someone who
 * has heard of the newest one. The caret then keeps its distance from the end.
 */
function TextField({ ref, text = '', onChange, ...props }: Props) {
  const { onFocus, onBlur } = props
  const [field] = useState({ text, caret: text.length, keys: 0 })
  const [, draw] = useState({})

  const put = (now: string, caret: number) => {
    Object.assign(field, { text: now, caret })
    draw({})
  }

  const [view] = useState({})
  Object.assign(view, {
    // React Native asks the phone only for a field that has not got the focus, or has it.
    focus: () => states().focusTextInput(view),
    blur: () => states().blurTextInput(view),
    takeFocus: () => onFocus({}),
    loseFocus: () => onBlur({}),
    setTextAndSelection(keysHeard: number, now: string | null, start: number) {
      if (keysHeard < field.keys) return
      if (now !== null && now !== field.text) put(now, Math.max(0, now.length - (field.text.length - field.caret)))
      if (start >= 0) put(field.text, start)
    },
  })
  useImperativeHandle(ref, () => view)

  const onChangeText = (now: string) => {
    put(now, now.length)
    const nativeEvent = { text: now, eventCount: ++field.keys, selection: { start: now.length, end: now.length } }
    const tell = () => onChange({ nativeEvent })
    if (unheard) unheard.push(tell)
    else tell()
  }

  return createElement('TextInput', { ...props, value: field.text, caret: field.caret, onChangeText })
}

type Field = Record<string, (...given: unknown[]) => void>

/** What React Native tells a field of the phone. */
export const commands = {
  focus: (field: Field) => field.takeFocus?.(),
  blur: (field: Field) => field.loseFocus?.(),
  setTextAndSelection: (field: Field, ...given: unknown[]) => field.setTextAndSelection?.(...given),
}

/** Stands for each of React Native's native fields. */
export const nativeField = { __esModule: true, default: TextField, Commands: commands }
