import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { Animated, Modal, StyleSheet, useAnimatedValue } from 'react-native'
import { FullWindowOverlay } from 'react-native-screens'
import { createStore, useStore } from '@/lib/store'
import { device } from '../device'
import { keyboards } from '../keyboards'
import type { ModalWindowProps } from './contract'

// Android opens any number of windows above each other. An iPhone opens one at a time: a second is lost without a
// word, also while the first still fades away. So on an iPhone this file makes them wait for each other.

const FADE_IN_MS = 200
/** A window that was taken out of the layout never reports that it is gone. After this time it is. */
const GONE_AFTER_MS = 1000

/**
 * The windows that are open or want to be, in the order in which they came: only the first one shows. Windows opened
 * inside another one have a line of their own.
 */
const Line = createContext(createStore<object[]>([]))

/** Waits until the windows before it are gone, not only closed. */
function InTurn({ visible = true, onDismiss, children, ...rest }: ModalWindowProps) {
  const line = useContext(Line)
  const [lineInside] = useState(() => createStore<object[]>([]))
  const [mine, setMine] = useState<object | null>(null)
  const leave = useRef(() => {})
  const isFirst = useStore(line, ([first]) => first !== undefined && first === mine)

  useEffect(() => {
    if (!visible) return
    const opening = {}
    setMine(opening)
    line.update((all) => [...all, opening])
    return () => {
      const gone = () => line.update((all) => all.filter((other) => other !== opening))
      if (line.getSnapshot()[0] !== opening) return gone()
      leave.current = gone
      setTimeout(gone, GONE_AFTER_MS)
    }
  }, [visible, line])

  const dismissed = () => {
    leave.current()
    onDismiss?.()
  }
  return (
    <Modal {...rest} visible={visible && isFirst} onDismiss={dismissed}>
      <Line value={lineInside}>{children}</Line>
    </Modal>
  )
}

/** No window in the phone's sense: it lies over all of them. */
function AboveAll({ children }: { children: ReactNode }) {
  const opacity = useAnimatedValue(0)
  useEffect(() => {
    keyboards.dismiss()
    Animated.timing(opacity, { toValue: 1, duration: FADE_IN_MS, useNativeDriver: true }).start()
  }, [opacity])
  return (
    <FullWindowOverlay>
      <Animated.View style={[StyleSheet.absoluteFill, { opacity }]}>{children}</Animated.View>
    </FullWindowOverlay>
  )
}

function AppleWindow({ above, ...props }: ModalWindowProps) {
  if (!above) return <InTurn {...props} />
  return props.visible !== false && <AboveAll>{props.children}</AboveAll>
}

export const ModalWindow = device.os === 'ios' ? AppleWindow : Modal
