import { useState } from 'react'
import { Image, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { ReviewPhoto } from '@/api/community'
import { OutcomeText } from '@/components/basic/OutcomeText'
import { Pressable } from '@/components/basic/Pressable'
import { useLightStatusBar } from '@/components/basic/useLightStatusBar'
import { abs, ateLine, RV, starText } from '@/components/reviews/reviewStyles'
import { dark, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { ModalWindow } from '@/platform/views/ModalWindow'
import type { Viewed, Wall } from './wall'
import { REAL_ORDER, REPORT_REASONS, whoLine } from './wallLines'

/** One review over the whole screen. */
export function Viewer({ wall, review, report }: Viewed & { wall: Wall }) {
  const { top, bottom } = useSafeAreaInsets()
  const liked = useStore(wall, (state) => state.liked.includes(review.id))
  const [reporting, setReporting] = useState(false)
  const { name, photos, stars, text, dishes, reply, likes } = review
  const close = () => wall.view(null)
  useLightStatusBar()

  return (
    <ModalWindow
      transparent
      statusBarTranslucent
      animationType="fade"
      aria-label={`${name} 的晒单`}
      onRequestClose={close}
    >
      <View style={[styles.ground, { paddingTop: top, paddingBottom: bottom }]}>
        <Pager photos={photos} />
        <ScrollView persistentScrollbar style={styles.panel} contentContainerStyle={styles.words}>
          <Text style={styles.stars}>{starText(stars)}</Text>
          {text ? <Text style={styles.text}>{text}</Text> : null}
          <Text style={styles.small}>
            <Text style={styles.real}>{`${REAL_ORDER}\u3000`}</Text>
            {whoLine(review)}
          </Text>
          {dishes.length > 0 && <Text style={styles.small}>{ateLine(dishes)}</Text>}
          {reply ? (
            <Text style={styles.reply}>
              <Text style={styles.restaurant}>岚禾：</Text>
              {reply}
            </Text>
          ) : null}
          <View style={styles.actions}>
            <Pill label={`👍 有用 ${likes || ''}`} lit={liked} onPress={() => wall.like(review)} />
            <Pressable
              accessibilityRole="button"
              aria-expanded={reporting}
              onPress={() => setReporting(!reporting)}
              style={styles.report}
            >
              <Text style={styles.small}>举报</Text>
            </Pressable>
          </View>
        </ScrollView>
        {reporting && <ReportPanel report={report} onReason={wall.report} />}
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="关"
          onPress={close}
          style={[styles.close, { top: top + 10 }]}
        >
          <Text allowFontScaling={false} style={styles.cross}>
            ×
          </Text>
        </Pressable>
      </View>
    </ModalWindow>
  )
}

function Pager({ photos }: { photos: ReviewPhoto[] }) {
  const { width } = useWindowDimensions()
  const [height, setHeight] = useState(0)
  return (
    <>
      <ScrollView
        horizontal
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        style={styles.pager}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      >
        {photos.map(({ url }, index) => (
          <Image
            // biome-ignore lint/suspicious/noArrayIndexKey: the photos of a review never change their order
            key={index}
            accessibilityLabel={`第 ${index + 1} 张照片`}
            source={{ uri: abs(url) }}
            resizeMode="contain"
            style={{ width, height }}
          />
        ))}
      </ScrollView>
      {photos.length > 1 && <Text style={[styles.small, styles.swipe]}>{`左右滑看 ${photos.length} 张`}</Text>}
    </>
  )
}

function ReportPanel({ report, onReason }: { report: Viewed['report']; onReason: (reason: string) => void }) {
  const line = { received: '收到了，我们会尽快核实处理', failed: '没发出去，再试一次', sending: '', none: '' }[report]
  return (
    <View style={styles.reasons}>
      {line ? (
        <OutcomeText
          accessibilityRole="alert"
          aria-live="assertive"
          style={[styles.outcome, report === 'failed' && styles.failed]}
        >
          {line}
        </OutcomeText>
      ) : null}
      {report !== 'received' &&
        REPORT_REASONS.map((reason) => (
          <Pill key={reason} label={reason} busy={report === 'sending'} onPress={() => onReason(reason)} />
        ))}
    </View>
  )
}

function Pill({ label, lit, busy, onPress }: { label: string; lit?: boolean; busy?: boolean; onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      disabled={busy}
      hitSlop={4}
      onPress={onPress}
      style={({ pressed }) => [styles.pill, lit && styles.lit, (pressed || busy) && styles.dimmed]}
    >
      <Text style={styles.pillText}>{label}</Text>
    </Pressable>
  )
}

const VEIL = 'rgba(255,255,255,0.12)'

const styles = StyleSheet.create({
  ground: { flex: 1, backgroundColor: '#12110F' },
  pager: { flex: 1 },
  swipe: { paddingTop: 6, textAlign: 'center' },
  panel: { flexGrow: 0, maxHeight: 230 },
  words: { gap: 4, paddingHorizontal: 18, paddingVertical: 8 },
  stars: { color: RV.gold, fontSize: 18, lineHeight: 24, letterSpacing: 2 },
  text: { color: '#fff', fontSize: 15, lineHeight: 22 },
  small: { color: '#B9B2A5', fontSize: 12, lineHeight: 18 },
  real: { color: dark.success },
  reply: {
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: radii.sm,
    color: RV.paper,
    backgroundColor: VEIL,
    fontSize: 13,
    lineHeight: 19,
    overflow: 'hidden',
  },
  restaurant: { color: RV.gold, fontWeight: '700' },
  actions: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  report: { justifyContent: 'center', minHeight: 44, paddingLeft: 24 },
  reasons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, padding: 18, borderTopWidth: 1, borderTopColor: VEIL },
  outcome: { width: '100%', color: dark.success, fontSize: 14, lineHeight: 20 },
  failed: { color: dark.danger },
  pill: { justifyContent: 'center', minHeight: 36, paddingHorizontal: 14, borderRadius: 18, backgroundColor: VEIL },
  lit: { backgroundColor: RV.pine },
  dimmed: { opacity: 0.5 },
  pillText: { color: '#fff', fontSize: 13 },
  close: {
    position: 'absolute',
    right: 12,
    alignItems: 'center',
    justifyContent: 'center',
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: 'rgba(60,58,54,0.8)',
  },
  cross: { color: '#fff', fontSize: 26, lineHeight: 30 },
})
