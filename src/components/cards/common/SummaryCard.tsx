import type { ReactElement, ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { ActionButton } from './ActionButton'
import { cardStyles, GO_GREEN, QUIET_INK } from './cardStyles'
import type { CardHandlers } from './cta'
import { type Summary, shownRows } from './summary'

interface Props extends Omit<Summary, 'icon'>, Pick<CardHandlers, 'onSendText' | 'onNavigate'> {
  icon: string | ReactElement
  /** Stands under the rows. */
  children?: ReactNode
}

const BADGES = {
  plain: { ground: colors.panelSoft, ink: food.basket },
  warm: { ground: '#F5E6C4', ink: food.goldInk },
  green: { ground: GO_GREEN, ink: '#FFFFFF' },
}

/** The frame of every card that tells a few facts and has at most one button. */
export function SummaryCard({ icon, eyebrow, title, note, intent = null, tone = 'plain', children, ...props }: Props) {
  const rows = shownRows(props.rows)
  const { ground, ink } = BADGES[tone]
  return (
    <View style={[cardStyles.frame, cardStyles[tone]]}>
      <View style={styles.head}>
        <View aria-hidden style={[styles.badge, { backgroundColor: ground }]}>
          {typeof icon === 'string' ? (
            <Text allowFontScaling={false} style={[styles.glyph, [...icon].length > 2 && styles.word, { color: ink }]}>
              {icon}
            </Text>
          ) : (
            icon
          )}
        </View>
        <View style={styles.titles}>
          {eyebrow ? <Text style={styles.eyebrow}>{eyebrow}</Text> : null}
          <Text numberOfLines={2} style={cardStyles.title}>
            {title}
          </Text>
        </View>
      </View>
      {note ? <Text style={cardStyles.note}>{note}</Text> : null}
      {rows.length > 0 && (
        <View style={[cardStyles.ruled, styles.rows]}>
          {rows.map(({ key, label, value, lines }) => (
            <View key={key} style={styles.row}>
              <Text style={[cardStyles.note, styles.label]}>{label}</Text>
              <Text numberOfLines={lines} style={styles.value}>
                {value}
              </Text>
            </View>
          ))}
        </View>
      )}
      {children}
      {props.requiresConfirmation && (
        <Text style={styles.hint}>这一步不会自动提交，只有你点按钮或明确确认后才继续。</Text>
      )}
      <ActionButton
        intent={intent}
        tone={tone === 'green' ? 'green' : 'gold'}
        onSendText={props.onSendText}
        onNavigate={props.onNavigate}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  badge: { alignItems: 'center', justifyContent: 'center', width: 34, height: 34, borderRadius: 17 },
  glyph: { fontSize: 16, lineHeight: 20, fontWeight: '700', textAlign: 'center' },
  word: { maxWidth: 24, fontSize: 10, lineHeight: 12 },
  titles: { flex: 1, gap: 1 },
  eyebrow: { color: QUIET_INK, fontSize: 11, lineHeight: 16, letterSpacing: 1 },
  rows: { gap: 6 },
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
  label: { width: 60, flexShrink: 0, fontSize: 12 },
  value: {
    flex: 1,
    minWidth: 0,
    color: colors.white,
    fontSize: 14,
    lineHeight: 20,
    fontWeight: '700',
    textAlign: 'right',
  },
  hint: {
    paddingHorizontal: 10,
    paddingVertical: 7,
    borderRadius: radii.sm,
    backgroundColor: '#FBEFD0',
    color: food.goldInk,
    fontSize: 12,
    lineHeight: 18,
    overflow: 'hidden',
  },
})
