import type { TextStyle } from 'react-native'

/** In a browser that does not know the rule, the text scrolls inside the field. */
export const growingField = { fieldSizing: 'content' } as TextStyle
