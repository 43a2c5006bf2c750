import type { ScrollView } from 'react-native'

/** A phone has no wheel; see the browser's twin. */
export const keepWheel = (_list: ScrollView | null, _onWheel: () => void): (() => void) | undefined => undefined
