import { Children, Fragment, isValidElement, type ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { useOnePress } from '@/components/basic/useOnePress'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'

const LONG_PRESS_MS = 2000

/** A panel with a line between its rows. */
export function Section({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <View>
      {title ? (
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
      ) : null}
      <View style={styles.panel}>
        {Children.toArray(children)
          .filter(isValidElement)
          .map((row, index) => (
            <Fragment key={row.key}>
              {index > 0 && <View style={styles.rule} />}
              {row}
            </Fragment>
          ))}
      </View>
    </View>
  )
}

interface RowProps {
  label: string
  /** Until a promise that it gives has settled, the row spins and takes no press. */
  onPress(): unknown
  onLongPress?(): void
  danger?: boolean
  /** Stands before the arrow. */
  children?: ReactNode
}

export function Row({ label, onPress, onLongPress, danger = false, children }: RowProps) {
  const [busy, press] = useOnePress()
  // A remark in brackets would break wherever the line ends; it reads better as a small line of its own.
  const [, name = label, remark] = /^(.+?)(（.{8,}）)$/.exec(label) ?? []
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={children ? undefined : label}
      aria-busy={busy}
      onPress={() => press(onPress)}
      onLongPress={onLongPress}
      delayLongPress={LONG_PRESS_MS}
      style={({ pressed }) => [rowStyles.row, pressed && styles.pressed]}
    >
      <Text style={[rowStyles.words, rowStyles.label, danger && styles.danger]}>
        {name}
        {remark ? <Text style={rowStyles.note}>{`\n${remark}`}</Text> : null}
      </Text>
      {children}
      {busy ? (
        <ActivityIndicator color={colors.fog} />
      ) : (
        <Text aria-hidden style={rowStyles.arrow}>
          ›
        </Text>
      )}
    </Pressable>
  )
}

/** A word to tap, inside a row. */
export function TextButton({
  label,
  name = label,
  quiet = false,
  onPress,
}: {
  label: string
  /** For a screen reader, where several have one label. */
  name?: string
  quiet?: boolean
  onPress(): unknown
}) {
  const [busy, press] = useOnePress()
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={name}
      aria-busy={busy}
      hitSlop={8}
      onPress={() => press(onPress)}
      style={({ pressed }) => [styles.word, (pressed || busy) && styles.faded]}
    >
      <Text style={[styles.wordText, quiet && styles.quiet]}>{label}</Text>
    </Pressable>
  )
}

export const rowStyles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 52,
    paddingHorizontal: 16,
    paddingVertical: 8,
  },
  words: { flex: 1 },
  label: { color: colors.white, fontSize: 15, lineHeight: 22 },
  note: { color: colors.muted, fontSize: 12, lineHeight: 18 },
  arrow: { color: colors.fog, fontSize: 22, lineHeight: 26 },
})

const styles = StyleSheet.create({
  title: { paddingHorizontal: 4, paddingVertical: 8, color: colors.muted, fontSize: 13, fontWeight: '700' },
  panel: { overflow: 'hidden', borderRadius: radii.lg, backgroundColor: colors.panel },
  rule: { height: StyleSheet.hairlineWidth, marginLeft: 16, backgroundColor: colors.line },
  pressed: { backgroundColor: colors.panelSoft },
  danger: { color: colors.danger },
  word: { alignItems: 'center', justifyContent: 'center', minWidth: 32, minHeight: 36 },
  faded: { opacity: 0.5 },
  wordText: { color: food.goldInk, fontSize: 14, fontWeight: '700' },
  quiet: { color: colors.muted, fontWeight: '400' },
})
