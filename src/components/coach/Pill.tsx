import { ActivityIndicator, type PressableProps, type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { PAPER } from '@/constants/reading'
import { coachStyles, DARK, ON_DARK } from './coachStyles'

interface Props extends Omit<PressableProps, 'style' | 'children'> {
  label: string
  icon?: IconName
  dark?: boolean
  /** A spinner stands in for the words, and further presses are ignored. */
  busy?: boolean
  /** The one thing to do on a card or a sheet. */
  main?: boolean
  style?: StyleProp<ViewStyle>
}

/** The coach's button. */
export function Pill({ label, icon, main = false, dark = main, busy = false, disabled, style, ...rest }: Props) {
  const color = dark ? ON_DARK : PAPER.ink
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={busy}
      {...rest}
      disabled={busy || disabled}
      style={({ pressed }) => [
        styles.pill,
        dark && styles.dark,
        main && styles.main,
        pressed && coachStyles.pressed,
        disabled && styles.disabled,
        style,
      ]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={color} />
      ) : (
        <>
          {icon && <Icon name={icon} size={17} color={color} />}
          <Text style={[styles.label, main && styles.mainLabel, { color }]}>{label}</Text>
        </>
      )}
    </Pressable>
  )
}

/** One of several, dark while it is the chosen one. */
export const Choice = ({ chosen, ...pill }: Props & { chosen: boolean }) => (
  <Pill role="radio" aria-checked={chosen} dark={chosen} {...pill} />
)

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    minHeight: 42,
    paddingHorizontal: 12,
    borderRadius: 26,
    borderWidth: 1,
    borderColor: 'rgba(90,70,40,0.22)',
    backgroundColor: PAPER.bgSoft,
  },
  dark: { borderColor: DARK, backgroundColor: DARK },
  main: { minHeight: 52 },
  disabled: { opacity: 0.4 },
  // A long press may mean something; it must not begin a selection as well.
  label: { flexShrink: 1, fontSize: 14, lineHeight: 20, fontWeight: '600', textAlign: 'center', userSelect: 'none' },
  mainLabel: { fontSize: 17, lineHeight: 24, fontWeight: '700' },
})
