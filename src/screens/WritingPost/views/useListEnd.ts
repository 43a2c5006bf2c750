import { useRef } from 'react'
import type { FlatList, NativeScrollEvent, NativeSyntheticEvent } from 'react-native'

/** Further than any list is long: the rows on the way are not measured yet. */
const FAR = 1e7

/** From `keepToEnd` on a list shows its last row, however late more rows come, until the user scrolls back. */
export function useListEnd<Row>() {
  const ref = useRef<FlatList<Row>>(null)
  const kept = useRef(false)
  const lastY = useRef(0)

  function onContentSizeChange() {
    if (kept.current) ref.current?.scrollToOffset({ offset: FAR, animated: false })
  }

  function onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    const { y } = nativeEvent.contentOffset
    // A list that is given more room moves back too, but stays at its end.
    const atEnd = y + nativeEvent.layoutMeasurement.height >= nativeEvent.contentSize.height - 1
    if (y < lastY.current && !atEnd) kept.current = false
    lastY.current = y
  }

  function keepToEnd() {
    kept.current = true
    onContentSizeChange()
  }

  return { keepToEnd, listProps: { ref, onScroll, onContentSizeChange } }
}
