import { useEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { canUndo, isDone, rewriteSheet } from '@/companion/look/cocreate'
import { BottomSheet } from '@/components/basic/BottomSheet'
import { OutcomeText } from '@/components/basic/OutcomeText'
import { Pressable } from '@/components/basic/Pressable'
import { radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { TerminalLines } from './TerminalLines'

/** Replays what the companion changed about itself, over whatever screen the user is on. Mounted once. */
export function CocreateChatHost() {
  const current = useStore(rewriteSheet)
  // The last one stays drawn while the sheet fades away.
  const [open, setOpen] = useState(current)
  if (current && current !== open) setOpen(current)
  const { height } = useWindowDimensions()
  const terminal = useRef<ScrollView>(null)

  useEffect(() => rewriteSheet.host(), [])

  const done = open !== null && isDone(open)
  const title = !done ? '豆卷在改自己…' : open.result.ok === true ? '豆卷改好了自己' : '这次没改'
  const undo = open?.undo

  return (
    <BottomSheet
      label={title}
      visible={current !== null}
      onClose={rewriteSheet.close}
      style={[styles.sheet, { height: height * 0.62 }]}
    >
      <View style={styles.head}>
        <Text accessibilityRole="header" accessibilityLiveRegion="polite" style={styles.title}>
          {title}
        </Text>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="收起，回到聊天"
          hitSlop={12}
          onPress={rewriteSheet.close}
          style={({ pressed }) => pressed && styles.pressed}
        >
          <Text style={styles.quiet}>收起</Text>
        </Pressable>
      </View>

      <ScrollView
        ref={terminal}
        style={styles.terminal}
        contentContainerStyle={styles.terminalContent}
        onContentSizeChange={() => terminal.current?.scrollToEnd({ animated: false })}
      >
        <TerminalLines lines={open?.lines.slice(0, open.shown) ?? []} running={!done} />
        {undo && <OutcomeText style={[styles.undo, undo.state === 'fail' && styles.failed]}>{undo.text}</OutcomeText>}
      </ScrollView>

      <View style={styles.buttons}>
        {open && canUndo(open) && <Button label="撤回这次" onPress={() => void rewriteSheet.undo()} quiet />}
        <Button label={done ? '回到聊天' : '收起（接着办）'} onPress={rewriteSheet.close} />
      </View>
    </BottomSheet>
  )
}

function Button({ label, onPress, quiet = false }: { label: string; onPress: () => void; quiet?: boolean }) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [styles.button, !quiet && styles.main, pressed && styles.pressed]}
    >
      <Text style={[styles.buttonText, quiet && styles.quiet]}>{label}</Text>
    </Pressable>
  )
}

const GOLD = '#c4a87a'

const styles = StyleSheet.create({
  sheet: {
    borderTopWidth: StyleSheet.hairlineWidth,
    borderLeftWidth: StyleSheet.hairlineWidth,
    borderRightWidth: StyleSheet.hairlineWidth,
    borderColor: GOLD,
    backgroundColor: '#07110c',
  },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', marginBottom: 12 },
  title: { color: '#E2EAE4', fontSize: 17, lineHeight: 24, fontWeight: '700' },
  terminal: { flex: 1, borderRadius: radii.md, backgroundColor: '#040b08' },
  terminalContent: { padding: 14 },
  undo: { marginTop: 10, color: '#7fcfa8', fontSize: 14, lineHeight: 21 },
  failed: { color: '#c9b48a' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 12, marginTop: 14 },
  button: {
    minHeight: 44,
    paddingHorizontal: 20,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: 'rgba(196,168,122,0.45)',
    alignItems: 'center',
    justifyContent: 'center',
  },
  // As wide as its longest text, so that no other button comes up under a finger when the text changes.
  main: { minWidth: 152, backgroundColor: GOLD, borderColor: GOLD },
  buttonText: { color: '#07110c', fontSize: 15, fontWeight: '700' },
  quiet: { color: GOLD, fontSize: 15, fontWeight: '600' },
  pressed: { opacity: 0.6 },
})
