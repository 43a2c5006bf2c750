import { StyleSheet, Text, View } from 'react-native'
import { fmt } from '@/companion/alarms/alarmPlan/alarmPlan'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { Toggle } from '@/components/basic/Toggle'
import { colors, radii } from '@/constants/theme'
import { twoDigits } from '@/lib/clock'
import { stepped } from './alarmForm'

interface Props {
  icon: IconName
  title: string
  subtitle: string
  on: boolean
  hour: number
  minute: number
  onSwitch(on: boolean): void
  onTime(hour: number, minute: number): void
}

/** One reminder. Its steppers work also while it is off. */
export function AlarmCard({ icon, title, subtitle, on, hour, minute, onSwitch, onTime }: Props) {
  return (
    <View role="group" aria-label={title} style={styles.card}>
      <View style={styles.head}>
        <View style={[styles.badge, !on && styles.dimmed]}>
          <Icon name={icon} size={22} color={colors.goldDeep} />
        </View>
        <View style={[styles.words, !on && styles.dimmed]}>
          <Text style={styles.title}>{title}</Text>
          <Text style={styles.subtitle}>{subtitle}</Text>
        </View>
        <Toggle label={title} on={on} onChange={onSwitch} />
      </View>
      <View style={[styles.dials, !on && styles.dimmed]}>
        <Stepper unit="小时" value={hour} step={1} max={23} onChange={(next) => onTime(next, minute)} />
        <Text aria-hidden style={styles.digits}>
          :
        </Text>
        <Stepper unit="分钟" value={minute} step={5} max={55} onChange={(next) => onTime(hour, next)} />
        <Text aria-live="polite" style={styles.time}>
          {fmt(hour, minute)}
        </Text>
      </View>
    </View>
  )
}

interface StepperProps {
  unit: string
  value: number
  step: number
  max: number
  onChange(value: number): void
}

function Stepper({ unit, value, step, max, onChange }: StepperProps) {
  const arrow = (icon: IconName, word: string, by: number) => (
    <Pressable
      role="button"
      aria-label={`${word}${step}${unit}`}
      onPress={() => onChange(stepped(value, by, max))}
      style={({ pressed }) => [styles.arrow, pressed && styles.pressed]}
    >
      <Icon name={icon} size={28} color={colors.muted} />
    </Pressable>
  )
  return (
    <View style={styles.stepper}>
      {arrow('chevron-up', '加', step)}
      <Text style={styles.digits}>{twoDigits(value)}</Text>
      {arrow('chevron-down', '减', -step)}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { backgroundColor: colors.panel, borderRadius: radii.lg, padding: 16, paddingBottom: 6 },
  dimmed: { opacity: 0.55 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  badge: {
    width: 40,
    height: 40,
    borderRadius: 20,
    backgroundColor: colors.panelSoft,
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1, gap: 2 },
  title: { color: colors.white, fontSize: 17, fontWeight: '700' },
  subtitle: { color: colors.muted, fontSize: 13, lineHeight: 18 },
  dials: { flexDirection: 'row', alignItems: 'center', gap: 4, marginTop: 4 },
  stepper: { alignItems: 'center' },
  arrow: { width: 68, height: 44, borderRadius: radii.md, alignItems: 'center', justifyContent: 'center' },
  pressed: { backgroundColor: colors.panelSoft },
  digits: { color: colors.white, fontSize: 32, lineHeight: 38, fontWeight: '700', fontVariant: ['tabular-nums'] },
  time: { flex: 1, textAlign: 'right', color: colors.muted, fontSize: 20, fontVariant: ['tabular-nums'] },
})
