import type { TextInput } from 'react-native'

export const putCaret = (field: TextInput, at: number): void =>
  (field as unknown as HTMLTextAreaElement).setSelectionRange(at, at)
