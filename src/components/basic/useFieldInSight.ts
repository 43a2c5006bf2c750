import { type RefObject, useRef } from 'react'
import type { FocusEvent, HostInstance, LayoutChangeEvent } from 'react-native'
import { device } from '@/platform/device'
import { useKeyboardUp } from './useKeyboardUp'

/** What scrolls. React Native's types leave the inner view out. */
interface Page extends HostInstance {
  getInnerViewRef(): HostInstance | null
  scrollTo(to: { y: number }): void
}

const ROOM_BELOW = 16
/** Of a taller field only the beginning counts: the cursor may be in any of its lines, and the page must not leap. */
const ONE_LINE = 80

const placeOf = (view: HostInstance) =>
  new Promise<{ top: number; height: number }>((resolve) =>
    view.measureInWindow((_left, top, _width, height) => resolve({ top, height })),
  )

/**
 * The props for a page that scrolls: where the keyboard takes the part of it with the field that is typed in, the page
 * follows. Android's does that without them.
 */
export function useFieldInSight(list: RefObject<{ getNativeScrollRef(): unknown } | null>) {
  const typedIn = useRef<HostInstance | null>(null)
  const height = useRef(0)
  const keyboardUp = useKeyboardUp()
  if (device.os === 'android') return {}

  async function follow(field: HostInstance) {
    const page = list.current?.getNativeScrollRef() as Page | null
    const content = page?.getInnerViewRef()
    if (!page || !content) return
    const [inSight, all, typed] = await Promise.all([placeOf(page), placeOf(content), placeOf(field)])
    const hidden = typed.top + Math.min(typed.height, ONE_LINE) + ROOM_BELOW - inSight.top - inSight.height
    if (hidden > 0) page.scrollTo({ y: inSight.top - all.top + hidden })
  }

  return {
    onFocus({ target }: FocusEvent) {
      typedIn.current = target
    },
    onBlur() {
      typedIn.current = null
    },
    onLayout({ nativeEvent: { layout } }: LayoutChangeEvent) {
      const hasShrunk = layout.height < height.current
      height.current = layout.height
      // Without a keyboard it may be a browser's own bar that has come up, and a button that has the focus.
      if (hasShrunk && keyboardUp && typedIn.current) void follow(typedIn.current)
    },
  }
}
