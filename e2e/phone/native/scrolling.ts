import { fireEvent, type screen } from '@testing-library/react-native/pure'
import { Children, type ReactElement } from 'react'
import { Platform, ScrollView, type ScrollViewProps, StyleSheet } from 'react-native'
import { pause } from '@/lib/pause'

// Nothing has a size in Node. The rows of the chat get one here, since a phone moves the list whenever they change,
// to hold what is in sight: see `RCTScrollViewComponentView.mm` and `MaintainVisibleScrollPositionHelper.kt`.

const SCREEN = 640
const ROW = 100
/** The app hears of a finger a moment later. */
const HEARD_MS = 50

interface Row {
  key: string
  top: number
  end: number
}

/** How much higher than others a row has grown, by its key. */
const grown = new Map<string, number>()
const heightOf = (key: string) => ROW + (grown.get(key) ?? 0)

let list: ScrollViewProps = {}
let rows: Row[] = []
let held: Row | undefined

export const chat = {
  /** What is scrolled to. 0 is the end of the talk, since the list stands upside down. */
  offset: 0,
  /** A reply goes on, in a row that is drawn by itself. */
  growNewest(by: number) {
    const key = rows[1]?.key ?? ''
    grown.set(key, (grown.get(key) ?? 0) + by)
    draw(list)
  },
}

function layOut({ children, contentContainerStyle }: ScrollViewProps): Row[] {
  const keys = Children.toArray(children).map((row) => String((row as ReactElement).key))
  const room = SCREEN - keys.reduce((sum, key) => sum + heightOf(key), 0)
  let end = StyleSheet.flatten(contentContainerStyle)?.justifyContent === 'flex-end' ? Math.max(0, room) : 0
  return keys.map((key) => {
    const top = end
    end += heightOf(key)
    return { key, top, end }
  })
}

/** The phone looks for a row to hold before it changes the views, and follows that row afterwards. */
function draw(next: ScrollViewProps) {
  const from = list.maintainVisibleContentPosition?.minIndexForVisible
  if (from !== undefined) {
    // Android takes the rows that are out of sight out of the list, and counts without them.
    const inSight = ({ top, end }: Row) => end > chat.offset && top < chat.offset + SCREEN
    const there = (list.removeClippedSubviews ? rows.filter(inSight) : rows).slice(from)
    held = there.find(({ end }) => end > chat.offset) ?? there.at(-1) ?? held
  } else if (Platform.OS === 'android') held = undefined
  list = next
  rows = layOut(next)
  const now = rows.find(({ key }) => key === held?.key)
  if (list.maintainVisibleContentPosition && held && now) chat.offset += now.top - held.top
}

const isChat = ({ props }: ScrollView) => 'isInvertedVirtualizedList' in props && props.isInvertedVirtualizedList

Object.assign(ScrollView.prototype, {
  componentDidMount(this: ScrollView) {
    if (!isChat(this)) return
    list = {}
    held = undefined
    chat.offset = 0
    draw(this.props)
  },
  componentDidUpdate(this: ScrollView) {
    if (isChat(this)) draw(this.props)
  },
})

/** A finger pushes a list in the chat from `y` on. Android passes on to the chat what the list has no room for. */
export async function pushOn(list: () => ReturnType<typeof screen.getByText>, y: number, by: number) {
  const contentSize = { width: 360, height: 2000 }
  const nativeEvent = { contentOffset: { x: 0, y }, contentSize, layoutMeasurement: { width: 360, height: SCREEN } }
  fireEvent(list(), 'scrollBeginDrag', { nativeEvent })
  await pause(HEARD_MS)
  const room = contentSize.height - SCREEN - y
  if (list().props.nestedScrollEnabled) chat.offset += Math.max(0, by - room)
  fireEvent(list(), 'scrollEndDrag', { nativeEvent })
  await pause(HEARD_MS)
}
