import { StyleSheet, View } from 'react-native'
import { colors } from '@/constants/theme'
import { Pressable } from './Pressable'

/** An on/off switch with room for a thumb. The framework's own is tiny in a browser, and ignores its colours there. */
export function Toggle({ label, on, onChange }: { label: string; on: boolean; onChange(on: boolean): void }) {
  return (
    <Pressable role="switch" aria-label={label} aria-checked={on} onPress={() => onChange(!on)} style={styles.target}>
      <View style={[styles.track, on && styles.trackOn]}>
        <View style={styles.knob} />
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  target: { minHeight: 44, justifyContent: 'center' },
  track: { width: 50, height: 30, padding: 3, borderRadius: 15, backgroundColor: '#CDD4CE' },
  trackOn: { alignItems: 'flex-end', backgroundColor: colors.success },
  knob: { width: 24, height: 24, borderRadius: 12, backgroundColor: colors.panel },
})
