import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import type { TuningVersion } from '@/api/tuning'
import { diffLines, type TerminalLine } from '@/companion/look/terminal'
import { labelOf } from '@/companion/persona/records'
import { Icon } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { TerminalLines } from '@/components/talk/TerminalLines'
import { radii } from '@/constants/theme'
import { workshop } from '@/constants/workshopStyles'
import { bjDateTime } from '@/lib/bjDate'

interface Props {
  entry: TuningVersion
  current: boolean
  oldest: boolean
  open: boolean
  onToggle: () => void
  /** The version that is being rolled back to, if any is. */
  busy: number | null
  onRollBack: () => void
}

const KINDS = { apply: '改了', rollback: '撤回', reset: '回出厂' }
const NO_CHANGE: TerminalLine[] = [{ k: 'info', t: '（和上一版一样）' }]

/** One version on the timeline. */
export function VersionEntry({ entry, current, oldest, open, onToggle, busy, onRollBack }: Props) {
  const { kind = 'apply', ui, fields = [], said, diff = [], created_at } = entry
  const title = `${labelOf(entry)}  ${KINDS[kind]}${ui ? ' · 界面' : ''}${current ? ' · 现在' : ''}`
  const mine = busy === entry.version

  return (
    <View style={styles.entry}>
      <View style={styles.rail}>
        <View style={[styles.dot, current && styles.currentDot]} />
        {!oldest && <View style={styles.thread} />}
      </View>
      <View style={styles.body}>
        <Pressable accessibilityRole="button" aria-expanded={open} onPress={onToggle} style={styles.words}>
          <View style={styles.top}>
            <Text style={styles.title}>{title}</Text>
            <Icon name={open ? 'chevron-up' : 'chevron-down'} size={20} color={workshop.dim} />
          </View>
          <Text style={styles.when}>{[bjDateTime(created_at), fields.join(' ')].filter(Boolean).join(' · ')}</Text>
          {said ? <Text numberOfLines={open ? 6 : 1} style={styles.said}>{`「${said}」`}</Text> : null}
        </Pressable>
        {open && (
          <View style={styles.changes}>
            <TerminalLines lines={diff.length ? diffLines(diff) : NO_CHANGE} />
          </View>
        )}
        {!current && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="撤回到这一版"
            aria-busy={mine}
            aria-disabled={busy !== null}
            disabled={busy !== null}
            onPress={onRollBack}
            style={({ pressed }) => [styles.button, (pressed || (busy !== null && !mine)) && styles.faded]}
          >
            {mine ? <ActivityIndicator color={workshop.gold} /> : <Text style={styles.buttonText}>撤回到这一版</Text>}
          </Pressable>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  entry: { flexDirection: 'row', gap: 12 },
  rail: { alignItems: 'center', width: 12, paddingTop: 6 },
  dot: { width: 12, height: 12, borderRadius: 6, borderWidth: 2, borderColor: workshop.dim },
  currentDot: { borderColor: workshop.gold, backgroundColor: workshop.gold },
  thread: { flex: 1, width: 2, marginTop: 6, backgroundColor: workshop.line },
  body: { flex: 1, gap: 8, paddingBottom: 20 },
  words: { gap: 3 },
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  title: { flexShrink: 1, color: workshop.ink, fontSize: 16, lineHeight: 24, fontWeight: '700' },
  when: { color: workshop.dim, fontSize: 12, lineHeight: 18 },
  said: { color: workshop.ink, fontSize: 14, lineHeight: 21 },
  changes: { padding: 12, borderRadius: radii.md, backgroundColor: workshop.terminal },
  button: {
    alignSelf: 'flex-start',
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 120,
    minHeight: 40,
    paddingHorizontal: 14,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: workshop.edge,
  },
  buttonText: { color: workshop.gold, fontSize: 14, fontWeight: '700' },
  faded: { opacity: 0.4 },
})
