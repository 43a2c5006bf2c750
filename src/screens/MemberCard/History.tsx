import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { StoredValueSummary } from '@/api/storedValue'
import { colors, radii } from '@/constants/theme'
import { bjDateTime } from '@/lib/bjDate'
import { moneyText, statusLabel } from './recharge'

type Lists = Required<Pick<StoredValueSummary, 'ledger' | 'recharges'>>

export function Ledger({ entries }: { entries: Lists['ledger'] }) {
  return (
    <Panel title="储值流水" none="暂无储值流水">
      {entries.map(({ id, label, created_at, amount_cents = 0, balance_after_cents }) => (
        <Row key={id} name={label} note={`${bjDateTime(created_at)} · 余额 ${moneyText(balance_after_cents)}`}>
          <Text style={[styles.amount, amount_cents < 0 && styles.less]}>
            {amount_cents > 0 && '+'}
            {moneyText(amount_cents)}
          </Text>
        </Row>
      ))}
    </Panel>
  )
}

export function Recharges({ recharges }: { recharges: Lists['recharges'] }) {
  return (
    <Panel title="最近充值单" none="暂无充值单">
      {recharges.map(({ id, provider, amount_cents, status }) => (
        <Row key={id} name={`${provider === 'wechat' ? '微信支付' : '支付宝'} · ${moneyText(amount_cents)}`} note={id}>
          <Text style={styles.status}>{statusLabel(status)}</Text>
        </Row>
      ))}
    </Panel>
  )
}

export function Heading({ text }: { text: string }) {
  return (
    <Text accessibilityRole="header" style={styles.heading}>
      {text}
    </Text>
  )
}

function Panel({ title, none, children }: { title: string; none: string; children: ReactNode[] }) {
  return (
    <>
      <Heading text={title} />
      <View style={styles.panel}>{children.length ? children : <Text style={styles.none}>{none}</Text>}</View>
    </>
  )
}

function Row({ name, note, children }: { name?: string; note: string; children: ReactNode }) {
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <Text style={styles.name}>{name}</Text>
        <Text style={styles.note}>{note}</Text>
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  heading: { marginTop: 10, paddingHorizontal: 4, color: colors.white, fontSize: 16, fontWeight: '700' },
  panel: { paddingHorizontal: 16, paddingVertical: 6, borderRadius: radii.lg, backgroundColor: colors.panel },
  none: { paddingVertical: 14, color: colors.muted, fontSize: 14, textAlign: 'center' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 10 },
  words: { flex: 1, gap: 3 },
  name: { color: colors.white, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  note: { color: colors.muted, fontSize: 12, lineHeight: 17 },
  amount: { color: colors.success, fontSize: 15, fontWeight: '700' },
  less: { color: colors.danger },
  status: { color: colors.muted, fontSize: 14, fontWeight: '600' },
})
