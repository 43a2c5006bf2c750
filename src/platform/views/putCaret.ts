import type { TextInput } from 'react-native'

export const putCaret = (field: TextInput, at: number): void => field.setSelection(at, at)
