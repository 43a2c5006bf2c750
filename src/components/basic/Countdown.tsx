import { Fragment, useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { food } from '@/constants/foodStyles'
import { dark } from '@/constants/theme'
import { twoDigits } from '@/lib/clock'

/** Whole seconds until a moment; 0 once it has passed, and for what is no date. */
export function leftOf(to: string | null | undefined): number {
  const seconds = Math.floor((Date.parse(to ?? '') - Date.now()) / 1000)
  return Math.max(0, seconds || 0)
}

interface Props {
  to: string
  label?: string
  small?: boolean
  onDone?: () => void
}

export function Countdown({ to, label = '', small = false, onDone }: Props) {
  const [left, setLeft] = useState(() => leftOf(to))
  const done = useEffectEvent(() => onDone?.())

  useEffect(() => {
    setLeft(leftOf(to))
    const timer = setInterval(() => {
      const now = leftOf(to)
      setLeft(now)
      if (now) return
      clearInterval(timer)
      done()
    }, 1000)
    return () => clearInterval(timer)
  }, [to])

  if (!left) return null
  const parts = [Math.floor(left / 3600), Math.floor(left / 60) % 60, left % 60]
  const size = small ? styles.small : styles.large
  return (
    <View
      accessible
      accessibilityRole="timer"
      accessibilityLabel={`${label} ${parts[0]} 时 ${parts[1]} 分 ${parts[2]} 秒`}
      style={styles.row}
    >
      {label !== '' && (
        <Text numberOfLines={1} style={[styles.label, size]}>
          {label}
        </Text>
      )}
      {parts.map((part, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: hours, minutes and seconds keep their places
        <Fragment key={index}>
          {index > 0 && <Text style={[styles.colon, size]}>:</Text>}
          <View style={[styles.box, small && styles.smallBox]}>
            <Text style={[styles.digits, size]}>{twoDigits(part)}</Text>
          </View>
        </Fragment>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  // In a narrow place the label gives way to the digits.
  row: { flexDirection: 'row', alignItems: 'center', gap: 3, maxWidth: '100%' },
  large: { fontSize: 15, lineHeight: 21 },
  small: { fontSize: 11, lineHeight: 16 },
  label: { flexShrink: 1, marginRight: 3, color: food.softInk },
  colon: { color: dark.darkGreen, fontWeight: '700' },
  box: { minWidth: 28, paddingHorizontal: 4, paddingVertical: 2, borderRadius: 5, backgroundColor: dark.darkGreen },
  smallBox: { minWidth: 20, paddingHorizontal: 3, paddingVertical: 1, borderRadius: 4 },
  digits: { color: dark.white, fontWeight: '700', fontVariant: ['tabular-nums'], textAlign: 'center' },
})
