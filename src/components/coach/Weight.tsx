import { StyleSheet, Text, View } from 'react-native'
import { PAPER } from '@/constants/reading'
import { coachStyles, OLIVE } from './coachStyles'
import { barHeights, type ChartSize, signed } from './figures'

/** The weight as a headline. */
export const Jin = ({ jin, size }: { jin: number | null; size: number }) => (
  <Text style={[styles.jin, { fontSize: size, lineHeight: size + 8 }]}>
    {jin ?? '—'}
    <Text style={styles.unit}> 斤</Text>
  </Text>
)

/** A loss stands out; a gain is only told. */
export const Change = ({ since, jin, unit = '' }: { since: string; jin: number; unit?: string }) => (
  <Text style={[coachStyles.note, jin < 0 && coachStyles.good]}>{`${since} ${signed(jin)}${unit}`}</Text>
)

interface ChartProps {
  /** In kg, oldest first. */
  weights: number[]
  size: ChartSize
  /** The place of the bar in full colour; -1 for none. */
  marked: number
}

/** One weight makes no chart. */
export function WeightChart({ weights, size, marked }: ChartProps) {
  if (weights.length < 2) return null
  return (
    <View accessible role="img" aria-label="最近体重走势" style={[styles.chart, { height: size.height }]}>
      {barHeights(weights, size).map((height, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a bar is nothing but its place
        <View key={place} style={[styles.bar, { height, opacity: place === marked ? 1 : 0.35 }]} />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  jin: { color: PAPER.ink, fontWeight: '800' },
  unit: { color: PAPER.inkSoft, fontSize: 15, fontWeight: '600' },
  chart: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 3,
    borderBottomWidth: 1,
    borderBottomColor: PAPER.line,
    overflow: 'hidden',
  },
  // The first few days would otherwise be slabs; so the chart grows to the right, day by day.
  bar: { flex: 1, maxWidth: 24, borderTopLeftRadius: 4, borderTopRightRadius: 4, backgroundColor: OLIVE },
})
