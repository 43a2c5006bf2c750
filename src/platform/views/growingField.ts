import type { TextStyle } from 'react-native'

/** The style of a field that grows with its text. A phone's does so by itself. */
export const growingField: TextStyle = {}
