import { createContext, type ReactNode, useContext, useRef, useState } from 'react'
import { type LayoutChangeEvent, ScrollView, type StyleProp, View, type ViewStyle } from 'react-native'
import type { Store } from '@/lib/store'
import { whileLaidOut } from './whileLaidOut'

const ROOM_BELOW = 16

interface Scroller {
  reveal(form: View | null, animated: boolean): void
  typingIn: View | null
}

const ScrollerContext = createContext<Scroller | null>(null)

interface Props {
  children: ReactNode
  style?: StyleProp<ViewStyle>
}

/** The scrolling page. It keeps `scrolled` up to date, and its forms clear of its lower edge and of the keyboard. */
export function PageScroll({ scrolled, style, children }: Props & { scrolled: Store<number> }) {
  const scroll = useRef<ScrollView>(null)
  const content = useRef<View>(null)
  // Endless until the page is laid out: on a slow phone the keyboard can be there before.
  const visibleHeight = useRef(Number.POSITIVE_INFINITY)
  const [scroller] = useState<Scroller>(() => ({
    typingIn: null,
    reveal(form, animated) {
      if (!content.current) return
      form?.measureLayout(content.current, (_left, top, _width, height) => {
        const y = top + height + ROOM_BELOW - visibleHeight.current
        if (y > scrolled.getSnapshot()) scroll.current?.scrollTo({ y, animated })
      })
    },
  }))

  function resized({ nativeEvent: { layout } }: LayoutChangeEvent) {
    const keyboardCame = layout.height < visibleHeight.current
    visibleHeight.current = layout.height
    // Not animated: a talk bar that is still under the keyboard when it looks would rise and cover what is above it.
    if (keyboardCame) scroller.reveal(scroller.typingIn, false)
  }

  return (
    <ScrollView
      ref={scroll}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={50}
      onScroll={whileLaidOut(({ y }) => scrolled.set(y))}
      onLayout={resized}
    >
      <View ref={content} collapsable={false} style={style}>
        <ScrollerContext value={scroller}>{children}</ScrollerContext>
      </View>
    </ScrollView>
  )
}

/** A form that stays in view while someone types in it; with `justOpened`, it comes into view as it appears. */
export function InView({ justOpened = false, style, children }: Props & { justOpened?: boolean }) {
  const scroller = useContext(ScrollerContext)
  const form = useRef<View>(null)
  // Only the first layout counts: later ones come whenever something above the form changes its height.
  const toReveal = useRef(justOpened)
  const laidOut = () => {
    if (toReveal.current) scroller?.reveal(form.current, true)
    toReveal.current = false
  }
  const typeIn = (view: View | null) => {
    if (scroller) scroller.typingIn = view
  }
  return (
    <View ref={form} style={style} onLayout={laidOut} onFocus={() => typeIn(form.current)} onBlur={() => typeIn(null)}>
      {children}
    </View>
  )
}
