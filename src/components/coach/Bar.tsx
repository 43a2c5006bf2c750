import { StyleSheet, Text, View } from 'react-native'
import { PAPER } from '@/constants/reading'
import { coachStyles, NAVY, OLIVE } from './coachStyles'
import { fillPercent } from './figures'

export interface BarProps {
  label: string
  now: number
  goal: number | null
  unit: string
}

/** Today's intake against its target; without a target, only the figure. */
export function Bar({ label, now, goal, unit, thickness = 7 }: BarProps & { thickness?: number }) {
  if (!(goal && goal > 0)) return <Text style={coachStyles.note}>{`${label} ${now} ${unit}`}</Text>
  const percent = fillPercent(now, goal)
  return (
    <View
      accessible
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      aria-valuetext={`${now} / ${goal} ${unit}`}
      style={styles.bar}
    >
      <View style={coachStyles.apart}>
        <Text style={coachStyles.note}>{label}</Text>
        <Text style={coachStyles.note}>
          <Text style={styles.now}>{now}</Text>
          {` / ${goal} ${unit}`}
        </Text>
      </View>
      <View style={[styles.track, { height: thickness }]}>
        <View style={[styles.fill, { width: `${percent}%`, backgroundColor: now > goal ? NAVY : OLIVE }]} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { gap: 4 },
  now: { color: PAPER.ink, fontSize: 15, fontWeight: '700' },
  track: { borderRadius: 4, backgroundColor: PAPER.deep, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 4 },
})
