import { StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { AWAITING_PAYMENT } from '@/services/ordering/orderWords'
import { FINISHED, type Kind, STAGES } from './stages'

interface Props {
  kind: Kind
  /** Where the order is, from 0; -1 lights nothing. */
  reached: number
  awaitingPayment: boolean
  /** Takes the place of the words under "ready". */
  lockerLine: string
  canFinish: boolean
  finishing: boolean
  onFinish: () => void
}

export function Timeline({ kind, reached, awaitingPayment, lockerLine, canFinish, finishing, onFinish }: Props) {
  const steps = STAGES[kind].map((stage, index) => {
    if (awaitingPayment && index === 0) return { label: AWAITING_PAYMENT, sub: '还没付款，后厨还没接单；付完马上开做' }
    return index === 2 && lockerLine ? { ...stage, sub: lockerLine } : stage
  })
  return (
    <View style={styles.card}>
      {steps.map(({ label, sub }, index) => (
        <View key={label} style={styles.step}>
          <Mark lit={index <= reached} now={index === reached} last={awaitingPayment && index === 2} />
          <View style={styles.words}>
            <Text style={[styles.label, index <= reached && styles.lit]}>{label}</Text>
            <Text style={styles.sub}>{sub}</Text>
          </View>
        </View>
      ))}
      {!awaitingPayment && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="已取餐，结束本单"
          disabled={finishing || !canFinish}
          onPress={onFinish}
          style={({ pressed }) => [styles.step, styles.finish, pressed && styles.pressed]}
        >
          <Mark lit={reached >= 3} now={reached === 3} last />
          <View style={styles.words}>
            <Text style={[styles.label, styles.finishText]}>{FINISHED[kind]}</Text>
            <Text style={styles.sub}>{finishing ? '正在结束本单…' : '点这里确认取餐，结束本单'}</Text>
          </View>
          <Text style={styles.arrow}>›</Text>
        </Pressable>
      )}
    </View>
  )
}

function Mark({ lit, now, last }: { lit: boolean; now: boolean; last: boolean }) {
  return (
    <View style={styles.rail}>
      {!last && <View style={[styles.thread, lit && !now && styles.passed]} />}
      <View style={[styles.dot, lit && styles.passed, now && styles.now]} />
    </View>
  )
}

const DOT = 14

const styles = StyleSheet.create({
  card: { padding: 16, paddingBottom: 6, borderRadius: radii.lg, backgroundColor: colors.panel },
  step: { flexDirection: 'row', gap: 14, minHeight: 62 },
  rail: { alignItems: 'center', width: 20, paddingTop: 5 },
  thread: { position: 'absolute', top: 14, bottom: -10, width: 2, backgroundColor: colors.panelSoft },
  dot: { width: DOT, height: DOT, borderRadius: DOT / 2, backgroundColor: '#D5DCD6' },
  passed: { backgroundColor: colors.success },
  now: { backgroundColor: colors.goldDeep, transform: [{ scale: 1.3 }] },
  words: { flex: 1, gap: 2, paddingBottom: 14 },
  label: { color: colors.muted, fontSize: 16, lineHeight: 23, fontWeight: '600' },
  lit: { color: colors.white, fontWeight: '700' },
  sub: { color: colors.muted, fontSize: 13, lineHeight: 19 },
  finish: { marginHorizontal: -8, paddingHorizontal: 8, borderRadius: radii.md },
  pressed: { backgroundColor: colors.panelSoft },
  finishText: { color: food.goldInk, fontWeight: '700' },
  arrow: { color: food.goldInk, fontSize: 24, lineHeight: 26 },
})
