import { Animated, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { RewriteResult } from '@/api/tuning'
import { diffLines } from '@/companion/look/terminal'
import { Icon } from '@/components/basic/Icon'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { MONOSPACE, TerminalLines } from '@/components/talk/TerminalLines'
import { WorkButton } from '@/components/talk/WorkButton'
import { workshop } from '@/constants/workshopStyles'
import { Terminal } from '../parts/Terminal'
import { useBeat } from '../parts/useBeat'
import { inChinese } from './changeLines'

interface Props {
  result: RewriteResult | null
  /** How many rows are shown: first the steps, then the change lines. */
  shown: number
  onSkip: () => void
}

export function RunningView({ result, shown, onSkip }: Props) {
  const insets = useSafeAreaInsets()
  const { steps = [], diff = [] } = result ?? {}
  const changes = inChinese(diff.slice(0, Math.max(0, shown - steps.length)))

  return (
    <View style={[styles.page, { paddingBottom: insets.bottom + 16 }]}>
      <Stage />
      <Terminal>
        <View>
          {steps.slice(0, shown).map(({ name, ok, note, ms }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: steps are only ever added at the end
            <Text key={index} style={[styles.step, !ok && styles.dim]}>
              {`${ok ? '✓' : '✗'} ${name}`}
              {note ? <Text style={styles.note}>{`  # ${note}`}</Text> : null}
              {ms !== undefined && <Text style={styles.dim}>{`  ${ms}ms`}</Text>}
            </Text>
          ))}
          <TerminalLines lines={diffLines(changes)} running stressed />
        </View>
      </Terminal>
      <View>
        <WorkButton kind="text" label="跳过动画" disabled={!result} onPress={onSkip} />
      </View>
    </View>
  )
}

function Stage() {
  const beat = useBeat(true, 220)
  const transform = [
    { translateY: beat.interpolate({ inputRange: [0, 1], outputRange: [0, 4] }) },
    { rotate: beat.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '-14deg'] }) },
  ]
  return (
    <View style={styles.stage}>
      <View>
        <DoujuanLive size={120} state="thinking" />
        <Animated.View style={[styles.hat, { transform }]}>
          <Icon name="hard-hat" size={32} color={workshop.hat} />
        </Animated.View>
      </View>
      <Text accessibilityRole="header" style={styles.title}>
        正在重写你的豆卷…
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, gap: 12, padding: 16 },
  stage: { alignItems: 'center', gap: 12, paddingTop: 24 },
  hat: { position: 'absolute', left: 28, top: -19 },
  title: { color: workshop.ink, fontSize: 17, lineHeight: 24, fontWeight: '700' },
  step: { color: workshop.green, fontFamily: MONOSPACE, fontSize: 12.5, lineHeight: 21 },
  dim: { color: workshop.dim },
  note: { color: '#6f8578' },
})
