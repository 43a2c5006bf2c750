/*
 * Shows the mascot with its current line, and repeats a new line at the top when the bubble is out
 * of sight. Both parts read the same voice store: Speech shows its line and mood, Echo watches its
 * count. Echo also reads the scroll offset, once to decide whether a new line was missed and again
 * to hide itself when the bubble returns.
 */
import { useEffect, useState } from 'react'
import { Animated, Image, StyleSheet, Text, View } from 'react-native'
import { petText } from '@/companion/mascot/activity'
import { to, useAnimatedValue } from '@/components/basic/animation'
import { Pressable } from '@/components/basic/Pressable'
import { coachStyles } from '@/components/coach/coachStyles'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { SpeechBox, speechPaper } from '@/components/mascot/SpeechBox'
import { PAPER } from '@/constants/reading'
import { type Readable, useStore } from '@/lib/store'
import head from '../../../../assets/doujuan/head.webp'
import type { Voice } from '../state/voice'

const MASCOT_SIZE = 150
/**
 * The rest at full opacity, between the fade in and the fade out.
 */
const ECHO_MS = 9000

/**
 * The mascot's height plus 24, so beyond an offset of 174 the bubble counts as gone. Both uses in
 * Echo must share this limit.
 */
const hidesBubble = (scrolled: number) => scrolled > MASCOT_SIZE + 24

/** The mascot, and under it what it says. */
export function Speech({ voice, streak }: { voice: Voice; streak: number }) {
  const { line, mood } = useStore(voice)
  // An empty line falls back to the morning hint. A streak of 0 shows nothing, 3 shows the days,
  // and from 7 on praise is added.
  return (
    <View style={styles.speech}>
      <DoujuanLive size={MASCOT_SIZE} state={mood} />
      <SpeechBox speaker="above" style={styles.bubble}>
        <Text role="status" aria-live="polite" style={styles.line}>
          {line || petText('早上称一下，告诉豆卷。')}
        </Text>
      </SpeechBox>
      {streak > 0 && (
        <Text
          style={[coachStyles.note, coachStyles.good]}
        >{`连着称了 ${streak} 天${streak >= 7 ? ' · 了不起' : ''}`}</Text>
      )}
    </View>
  )
}

/** A line that comes while the bubble is scrolled away would be missed, so it shows over the page for a moment. */
export function Echo({ voice, scrolled }: { voice: Voice; scrolled: Readable<number> }) {
  const bubbleAway = useStore(scrolled, hidesBubble)
  const { line, count } = useStore(voice)
  const [shown, setShown] = useState(false)
  const opacity = useAnimatedValue()

  // Runs on a new count, not on scrolling: the offset is read through getSnapshot at that moment.
  // Were bubbleAway a dependency, scrolling down would bring up a line that had already been seen.
  useEffect(() => {
    const missed = count > 0 && hidesBubble(scrolled.getSnapshot())
    setShown(missed)
    if (!missed) return
    // An echo that was cut short may have left any opacity behind, so each one starts from 0.
    opacity.setValue(0)
    const life = Animated.sequence([to(opacity, 1, 180), Animated.delay(ECHO_MS), to(opacity, 0, 300)])
    // A stopped animation reports finished as false. Without the check, stopping the old echo for
    // a new line would hide the new one.
    life.start(({ finished }) => finished && setShown(false))
    return () => life.stop()
  }, [count, scrolled, opacity])

  // Scrolling back to the bubble hides the echo at once but leaves `shown` as it is, so scrolling
  // away again before the time is up brings it back.
  if (!shown || !bubbleAway) return null
  return (
    <Animated.View style={[styles.echo, { opacity }]}>
      <Pressable role="button" accessibilityHint="点一下收起" onPress={() => setShown(false)} style={styles.echoRow}>
        <Image source={head} aria-hidden style={styles.head} />
        <Text style={[coachStyles.text, styles.echoLine]}>{line}</Text>
      </Pressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  speech: { alignItems: 'center', gap: 10, marginBottom: 2 },
  // As high as two lines from the start: most lines come and go without moving the page.
  bubble: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 72,
    marginTop: 4,
    paddingHorizontal: 12,
    paddingVertical: 11,
  },
  line: { color: PAPER.ink, fontSize: 15, lineHeight: 24 },
  echo: {
    ...speechPaper,
    position: 'absolute',
    top: 4,
    left: 12,
    right: 12,
    borderRadius: 20,
    boxShadow: '0 6px 20px rgba(42,37,33,0.22)',
  },
  echoRow: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12 },
  head: { width: 40, height: 40, borderRadius: 20, backgroundColor: PAPER.bg },
  echoLine: { flex: 1 },
})
