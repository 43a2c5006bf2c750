import type { TextInput, TextInputChangeEvent } from 'react-native'

export const putCaret = (field: TextInput, at: number): void =>
  (field as unknown as HTMLTextAreaElement).setSelectionRange(at, at)

export const caretAfter = ({ nativeEvent }: TextInputChangeEvent): number =>
  (nativeEvent.target as unknown as HTMLTextAreaElement).selectionEnd
