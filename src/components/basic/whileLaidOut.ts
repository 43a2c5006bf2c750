import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'

/**
 * A scroll listener for those who keep the position. A browser tells of a scroll's end late: if the screen is
 * covered by then, the view has no size and reads as scrolled to 0.
 */
export const whileLaidOut =
  (listener: (offset: NativeScrollEvent['contentOffset']) => void) =>
  ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>): void => {
    if (nativeEvent.layoutMeasurement.width > 0) listener(nativeEvent.contentOffset)
  }
