import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { RewriteResult, TuningCard } from '@/api/tuning'
import { OutcomeText } from '@/components/basic/OutcomeText'
import { radii } from '@/constants/theme'
import { workshop } from '@/constants/workshopStyles'

// The boxes in which both rewrite screens tell what the companion is like, and what became of a wish.

function Panel({ title, children }: { title: ReactNode; children: ReactNode }) {
  return (
    <View style={styles.panel}>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      {children}
    </View>
  )
}

/** Each row has its text, and dimmed before or behind it the words that explain it. */
function Rows({ rows }: { rows: { before?: string; text: string; after?: string }[] }) {
  return rows.map(({ before, text, after }, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: two rows may say the same
    <Text key={index} style={styles.row}>
      {before ? <Text style={styles.dim}>{before}</Text> : null}
      {text}
      {after ? <Text style={styles.dim}>{after}</Text> : null}
    </Text>
  ))
}

/** `withLook` is for the screen that can also change the look. Its own heading shows the creator's number. */
export function CardView({ card, withLook = false }: { card: TuningCard | null; withLook?: boolean }) {
  if (!card) return null
  const { title, creator_no, items = [], ui_items = [], waitlist } = card.payload ?? {}
  const rows = withLook ? [...items, ...ui_items] : items
  return (
    <Panel
      title={
        <Text>
          {title ?? '你的豆卷现在是这样的'}
          {!withLook && creator_no !== undefined && <Text style={styles.gold}>{`  创造者 #${creator_no}`}</Text>}
        </Text>
      }
    >
      <Rows rows={rows.map(({ k, v }) => ({ before: `${k}：`, text: v }))} />
      {waitlist ? <Text style={styles.gold}>{waitlist}</Text> : null}
    </Panel>
  )
}

export function Changed({ changed = [] }: Pick<RewriteResult, 'changed'>) {
  if (!changed.length) return null
  return (
    <Panel title="改了什么">
      <Rows rows={changed.map(({ line }) => ({ text: `• ${line}` }))} />
    </Panel>
  )
}

interface RefusedProps extends Pick<RewriteResult, 'refused'> {
  title: string
  /** What is locked gets a padlock. */
  padlocks?: boolean
}

export function Refused({ title, refused = [], padlocks = false }: RefusedProps) {
  if (!refused.length) return null
  const rows = refused.map(({ text, reason, locked }) => ({
    text: `${padlocks && locked ? '🔒' : '•'} ${text}`,
    after: ` —— ${reason}`,
  }))
  return (
    <Panel title={title}>
      <Rows rows={rows} />
    </Panel>
  )
}

export function UndoLine({ text, failed = false }: { text: string; failed?: boolean }) {
  return (
    <OutcomeText role="status" style={[styles.row, { color: failed ? workshop.amber : workshop.green }]}>
      {text}
    </OutcomeText>
  )
}

const styles = StyleSheet.create({
  panel: {
    gap: 5,
    padding: 14,
    borderRadius: radii.md,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: workshop.line,
    backgroundColor: workshop.panel,
  },
  title: { marginBottom: 2, color: workshop.ink, fontSize: 15, lineHeight: 22, fontWeight: '700' },
  row: { color: workshop.ink, fontSize: 14, lineHeight: 21 },
  dim: { color: workshop.dim },
  gold: { color: workshop.gold, fontSize: 12.5, lineHeight: 19, fontWeight: '600' },
})
