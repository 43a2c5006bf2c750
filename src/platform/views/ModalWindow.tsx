import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { Animated, Modal, StyleSheet, useAnimatedValue, View } from 'react-native'
import { FullWindowOverlay } from 'react-native-screens'
import { createStore, useStore } from '@/lib/store'
import { device } from '../device'
import { keyboards } from '../keyboards'
import { covered, GONE_AFTER_MS, startFading } from '../systemWindow'
import type { ModalWindowProps } from './contract'

// Android opens any number of windows above each other. An iPhone opens one at a time: a second is lost without a
// word, also while the first still fades away. So on an iPhone this file makes them wait for each other. The system has
// windows of its own, as a page's file picker: one that is lost to them is opened again until it shows.

const FADE_IN_MS = 200
/** A window that has not reported by then that it shows was lost. */
const SHOWS_WITHIN_MS = 2000

/**
 * The windows that are open or want to be, in the order in which they came: only the first one shows. Windows opened
 * inside another one have a line of their own.
 */
const Line = createContext(createStore<object[]>([]))

/** Waits until the windows before it are gone, not only closed. */
function InTurn({ visible: wanted = true, onShow, onDismiss, children, ...rest }: ModalWindowProps) {
  const line = useContext(Line)
  const [lineInside] = useState(() => createStore<object[]>([]))
  const [mine, setMine] = useState<object | null>(null)
  /** The opening that was last seen to show, until it is gone. */
  const [shown, setShown] = useState<object | null>(null)
  const [attempt, setAttempt] = useState(1)
  const leave = useRef(() => {})
  const [visible, setVisible] = useState(wanted)
  // Closed under a picker or the share sheet, it would take only that along, and stay as an empty window above the app.
  const mustStay = useStore(covered) && shown !== null
  if (visible !== wanted && (wanted || !mustStay)) setVisible(wanted)
  const isFirst = useStore(line, ([first]) => first !== undefined && first === mine)
  const open = visible && isFirst

  useEffect(() => {
    if (!visible) return
    const opening = {}
    setMine(opening)
    line.update((all) => [...all, opening])
    return () => {
      const gone = () => line.update((all) => all.filter((other) => other !== opening))
      if (line.getSnapshot()[0] !== opening) return gone()
      startFading()
      leave.current = gone
      // A window that was taken out of the layout never reports that it is gone.
      setTimeout(gone, GONE_AFTER_MS)
    }
  }, [visible, line])

  useEffect(() => {
    if (!open || shown === mine) return
    covered.set(false)
    const again = setInterval(() => setAttempt((last) => last + 1), SHOWS_WITHIN_MS)
    return () => clearInterval(again)
  }, [open, shown, mine])

  // One that is closed before it shows would otherwise stay in the layout, unseen: nothing reports that it is gone.
  if (!open && !shown) return null
  return (
    <Modal
      {...rest}
      key={attempt}
      visible={open}
      onShow={(event) => {
        setShown(mine)
        onShow?.(event)
      }}
      onDismiss={() => {
        setShown(null)
        leave.current()
        onDismiss?.()
      }}
    >
      <View style={styles.whole} onTouchStart={() => covered.set(false)}>
        <Line value={lineInside}>{children}</Line>
      </View>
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

const styles = StyleSheet.create({ whole: { flex: 1 } })
