import { useRef } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { FaceLogLine } from '@/companion/mascot/faceLog'
import { AI_GEN_TEXT } from '@/components/basic/AiGenLabel'
import { Pressable } from '@/components/basic/Pressable'
import { useBack } from '@/components/basic/useBack'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'

interface Props {
  /** Oldest first; null hides the sheet. */
  list: FaceLogLine[] | null
  onClose: () => void
  /** The sheet's height from the lower edge; without it, the sheet covers its whole parent. */
  height?: number
}

/** What the user and the companion said to each other, opened on the newest line. */
export function ChatLogSheet({ list, onClose, height }: Props) {
  const insets = useSafeAreaInsets()
  const body = useRef<ScrollView>(null)
  useBack(Boolean(list), onClose)
  if (!list) return null
  const place = height ? [styles.panel, { height }] : { top: 0, paddingTop: insets.top }
  return (
    <View accessibilityViewIsModal style={[styles.sheet, place, { paddingBottom: insets.bottom }]}>
      <View style={styles.head}>
        <Text accessibilityRole="header" style={styles.title}>
          跟豆卷说过的话
        </Text>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="收起聊天记录"
          hitSlop={14}
          onPress={onClose}
          style={({ pressed }) => [styles.close, pressed && styles.pressed]}
        >
          <Text style={styles.closeText}>收起</Text>
        </Pressable>
      </View>
      <ScrollView
        ref={body}
        contentContainerStyle={styles.lines}
        onContentSizeChange={() => body.current?.scrollToEnd({ animated: false })}
      >
        {list.length === 0 && (
          <Text style={styles.nothing}>还没跟豆卷说过话。按住下面的按钮说一句，或者点键盘打字。</Text>
        )}
        {list.map(({ who, text }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines have no id, and the list stands still while it is shown
          <Text key={index} selectable style={[styles.line, who === 'me' && styles.mine]}>
            {who === 'me' ? `你：${text}` : `豆卷：${text}`}
            {who !== 'me' && <Text style={styles.mark}>（{AI_GEN_TEXT}）</Text>}
          </Text>
        ))}
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({
  sheet: { position: 'absolute', left: 0, right: 0, bottom: 0, zIndex: 60, backgroundColor: colors.darkBg },
  panel: {
    maxHeight: '85%',
    borderTopLeftRadius: radii.xl,
    borderTopRightRadius: radii.xl,
    boxShadow: '0 -4px 20px rgba(0,0,0,0.14)',
  },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 56,
    paddingHorizontal: 20,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.line,
  },
  title: { flex: 1, color: colors.white, fontSize: 18, fontWeight: '700' },
  close: { paddingHorizontal: 14, paddingVertical: 7, borderRadius: 17, backgroundColor: colors.panel },
  pressed: { opacity: 0.6 },
  closeText: { color: food.basket, fontSize: 14, lineHeight: 20, fontWeight: '600' },
  lines: { gap: 6, paddingHorizontal: 20, paddingTop: 6, paddingBottom: 24 },
  line: { color: colors.white, fontSize: 15, lineHeight: 24 },
  mine: { marginTop: 12, color: food.basket, fontWeight: '700' },
  mark: { color: colors.muted, fontSize: 11 },
  nothing: {
    marginTop: 120,
    paddingHorizontal: 24,
    color: colors.muted,
    fontSize: 15,
    lineHeight: 24,
    textAlign: 'center',
  },
})
