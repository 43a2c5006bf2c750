/*
 * Shows one hot topic at a time, with its votes, and leads to its page on a tap. useTopic fetches
 * the list and turns it by a timer, and JuryTicker draws the current entry under the opacity that
 * useTopic animates. Nothing is drawn until a list with at least one topic has come.
 */
import { useEffect, useState } from 'react'
import { Animated, StyleSheet, Text } from 'react-native'
import { type JuryItem, juryHot } from '@/api/jury'
import { to, useAnimatedValue } from '@/components/basic/animation'
import { Pressable } from '@/components/basic/Pressable'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { juryPage, voteLine } from '../jury'
import type { StageNavigation } from '../useStage'
import { LAYER, stageStylesOf } from './stageStyles'

/**
 * Counted from one fade-out to the next. With both fades taken off, a topic stands fully visible
 * for about 3.5 seconds.
 */
const TURN_MS = 4000
const FADE_MS = 250

/** The hot topics in turn, asked for at each visit. When that fails, those of the last one stay. */
function useTopic() {
  const shown = useScreenShown()
  const [topics, setTopics] = useState<JuryItem[]>([])
  const [index, setIndex] = useState(0)
  const fade = useAnimatedValue(1)

  useEffect(() => {
    if (!shown) return
    // Set by the cleanup, so an answer that comes after the screen was hidden or unmounted changes
    // nothing.
    let left = false
    juryHot().then(
      (hot) => left || setTopics(hot),
      () => {},
    )
    return () => {
      left = true
    }
  }, [shown])

  const count = topics.length
  useEffect(() => {
    // A single topic has no successor, so it stays without fading.
    if (!shown || count < 2) return
    const next = () => {
      // Runs when the old words have faded out, so the change itself is not seen. Of three topics
      // the index goes 0, 1, 2, 0.
      setIndex((now) => (now + 1) % count)
      to(fade, 1, FADE_MS).start()
    }
    const turning = setInterval(() => to(fade, 0, FADE_MS).start(({ finished }) => finished && next()), TURN_MS)
    return () => clearInterval(turning)
  }, [shown, count, fade])

  // The remainder keeps an old index inside a shorter new list: 4 with three topics gives 1. With
  // no topics it is NaN, and topic is undefined.
  return { topic: topics[index % count], fade }
}

export function JuryTicker({ navigation, night }: { navigation: StageNavigation; night: boolean }) {
  const { topic, fade } = useTopic()
  if (!topic) return null
  const stageStyles = stageStylesOf(night)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="正在吵"
      onPress={() => navigation.navigate('Legal', juryPage(topic.id))}
      style={[styles.strip, { backgroundColor: stageStyles.strip, borderColor: stageStyles.rim }]}
    >
      <Text style={[styles.tag, { color: stageStyles.warm }]}>🔥 正在吵</Text>
      <Animated.View style={[styles.middle, { opacity: fade }]}>
        <Text numberOfLines={1} style={[styles.topic, { color: stageStyles.ink }]}>
          「{topic.text}」
        </Text>
        <Text numberOfLines={1} style={[styles.votes, { color: stageStyles.inkSoft }]}>
          {voteLine(topic)}
        </Text>
      </Animated.View>
      <Text style={[styles.arrow, { color: stageStyles.inkSoft }]}>›</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  strip: {
    zIndex: LAYER.ticker,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    marginHorizontal: 12,
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: 16,
    borderWidth: StyleSheet.hairlineWidth,
  },
  tag: { fontSize: 12, fontWeight: '700' },
  middle: { flex: 1 },
  topic: { fontSize: 13, lineHeight: 18, fontWeight: '600' },
  votes: { paddingLeft: 7, fontSize: 11, lineHeight: 15 },
  arrow: { fontSize: 20, lineHeight: 24 },
})
