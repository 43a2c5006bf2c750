import type { TextInput, TextInputChangeEvent } from 'react-native'

export const putCaret = (field: TextInput, at: number): void => field.setSelection(at, at)

/** Where the caret is after a key. Both phones send it, though the types don't know it. */
export const caretAfter = ({ nativeEvent }: TextInputChangeEvent): number =>
  (nativeEvent as typeof nativeEvent & { selection: { end: number } }).selection.end
