import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { PAPER } from '@/constants/reading'
import { colors, radii } from '@/constants/theme'

interface Props {
  avatar: ReactNode
  name: string | undefined
  /** Stands after the name. */
  mark?: ReactNode
  /** The lines under the name. */
  children: ReactNode
}

/** The card at the top of a person's or an AI commenter's page. */
export function WriterHead({ avatar, name, mark, children }: Props) {
  return (
    <View style={styles.card}>
      {avatar}
      <View style={styles.words}>
        <View style={styles.nameRow}>
          <Text accessibilityRole="header" style={styles.name}>
            {name}
          </Text>
          {mark}
        </View>
        {children}
      </View>
    </View>
  )
}

/** In place of such a page until it is there, or when it could not be loaded. */
export function NoWriter({ error }: { error: string }) {
  return (
    <View style={styles.middle}>
      {error ? (
        <Text accessibilityRole="alert" style={styles.error}>
          {error}
        </Text>
      ) : (
        <ActivityIndicator accessibilityLabel="正在加载" color={colors.goldDeep} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    padding: 16,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: PAPER.line,
    backgroundColor: PAPER.bgSoft,
  },
  words: { flex: 1, gap: 6 },
  nameRow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  // A name without a blank would otherwise keep its width and push the mark off the card.
  name: { flexShrink: 1, minWidth: 0, color: PAPER.ink, fontSize: 20, lineHeight: 28, fontWeight: '800' },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 32 },
  error: { color: colors.danger, fontSize: 15, lineHeight: 23, textAlign: 'center' },
})
