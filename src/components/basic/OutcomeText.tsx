import { useEffect } from 'react'
import { Text, type TextProps } from 'react-native'
import { device } from '@/platform/device'
import { screenReader } from '@/platform/screenReader'

/**
 * What came of a press, in a line that comes by itself. A browser's screen reader notices it by its role. A phone's has
 * to be told: an iPhone knows no live regions, and on Android a `Text` with `aria-live` is none.
 */
export function OutcomeText({ children, ...props }: TextProps & { children: string }) {
  useEffect(() => {
    if (device.os !== 'web') screenReader.read(children)
  }, [children])
  return (
    <Text aria-live="polite" {...props}>
      {children}
    </Text>
  )
}
