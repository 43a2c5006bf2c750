import { Platform, StyleSheet, Text, type TextStyle, View } from 'react-native'
import type { TerminalLine } from '@/companion/look/terminal'

export const MONOSPACE = Platform.select({ ios: 'Menlo', default: 'monospace' })

interface Props {
  lines: readonly TerminalLine[]
  /** A cursor waits under the last line. */
  running?: boolean
  /** What is new stands out, for a screen that is all about it. */
  stressed?: boolean
}

/** Lines of a replayed terminal, for a near-black ground. */
export function TerminalLines({ lines, running = false, stressed = false }: Props) {
  return (
    <View>
      {lines.map(({ k, t }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines are only ever added at the end
        <Text key={index} style={[styles.line, styles[k] ?? styles.ok, stressed && STRESS[k]]}>
          {t}
        </Text>
      ))}
      {running && <Text style={[styles.line, styles.ok]}>▌</Text>}
    </View>
  )
}

const STRESS: Partial<Record<TerminalLine['k'], TextStyle>> = {
  plus: { backgroundColor: 'rgba(127,207,168,0.1)' },
  ship: { fontSize: 14, marginTop: 12 },
}

const styles = StyleSheet.create({
  line: { fontFamily: MONOSPACE, fontSize: 12.5, lineHeight: 19 },
  cmd: { color: '#5fb3a1', fontWeight: '700' },
  step: { color: '#E2EAE4', fontWeight: '700', marginTop: 6 },
  stepbad: { color: '#c9b48a', fontWeight: '700', marginTop: 6 },
  ok: { color: '#7fcfa8' },
  bad: { color: '#c9b48a' },
  info: { color: '#7f9688' },
  plus: { color: '#7fcfa8' },
  minus: { color: '#7f9688', textDecorationLine: 'line-through' },
  ship: { color: '#7fcfa8', fontWeight: '700', marginTop: 8 },
})
