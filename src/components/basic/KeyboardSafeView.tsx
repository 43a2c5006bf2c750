import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View, type ViewProps } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { keyboards } from '@/platform/keyboards'

interface Props extends ViewProps {
  /** Keeps the content above the phone's lower edge while no keyboard shows. */
  safeBottom?: boolean
  /** Accepted and ignored, so that this can stand where the framework's own view stood. */
  behavior?: string
  keyboardVerticalOffset?: number
}

/** Keeps its content above the on-screen keyboard. */
export function KeyboardSafeView({
  style,
  children,
  safeBottom = false,
  behavior: _behavior,
  keyboardVerticalOffset: _offset,
  ...rest
}: Props) {
  const outer = useRef<View>(null)
  const [covered, setCovered] = useState(0)
  const insets = useSafeAreaInsets()

  useEffect(() => {
    const stopShown = keyboards.onShown((top) => {
      // Not `measure`: an iPhone's browser moves the page under the keyboard.
      outer.current?.measureInWindow((_x, y, _width, height) => setCovered(Math.max(0, Math.round(y + height - top))))
    })
    const stopHidden = keyboards.onHidden(() => setCovered(0))
    return () => {
      stopShown()
      stopHidden()
    }
  }, [])

  return (
    <View ref={outer} style={styles.fill}>
      <View
        {...rest}
        style={[
          styles.fill,
          style,
          { marginBottom: covered },
          safeBottom && { paddingBottom: covered ? 0 : insets.bottom },
        ]}
      >
        {children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
